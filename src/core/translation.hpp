#pragma once

#include <string>
#include <string_view>

namespace core {

// The user's wording of one of the system's Spanish texts; the text itself without a translation.
std::string translate(std::string_view text);

} // namespace core
