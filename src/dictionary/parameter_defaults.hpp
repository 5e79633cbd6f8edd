#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace dictionary {

// What a parameter without a row in table cab stands at, for the codes that have such a value.
std::optional<std::string> parameter_default(std::string_view code);

} // namespace dictionary
