#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace dictionary {

// What a parameter stands at without a row in table cab: "" for 0 or nothing. No value for a code that the
// table of parameters does not know.
std::optional<std::string> parameter_default(std::string_view code);

} // namespace dictionary
