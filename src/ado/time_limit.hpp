#pragma once

#include "ado/connection_text.hpp"

#include <chrono>
#include <string>
#include <string_view>

namespace ado {

// "Time Limit=20" in a connection text gives up a server that stays silent for so many seconds.
// Without it, or with 0, a statement takes as long as it takes.
inline constexpr std::string_view time_limit_key = "Time Limit";

std::chrono::seconds time_limit(const ConnectionText& text);
std::chrono::seconds connecting_limit(std::chrono::seconds time_limit); // there always is one

std::string with_time_limit(const std::string& text, std::chrono::seconds limit); // unless it has its own
std::string without_time_limit(const std::string& text);

} // namespace ado
