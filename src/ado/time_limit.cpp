/*
 * Reads the time limit of a connection text and changes it by position: an entry added behind
 * yields to an earlier one, while one put in front wins.
 */
#include "ado/time_limit.hpp"

#include <algorithm>
#include <cstdlib>

namespace ado {

using namespace std::chrono_literals;

std::chrono::seconds time_limit(const ConnectionText& text)
{
    // Negative numbers and text that is no number give 0.
    return std::chrono::seconds{std::max(0, std::atoi(text.value({time_limit_key}).c_str()))};
}

std::chrono::seconds connecting_limit(std::chrono::seconds time_limit)
{
    // 0 gives 15 seconds, 20 gives 10, and 4 stays 4.
    return time_limit == 0s ? 15s : std::min(time_limit, 10s);
}

// Of two entries the first one counts.
std::string with_time_limit(const std::string& text, std::chrono::seconds limit)
{
    return text.empty() ? text
                        : text + ";" + std::string{time_limit_key} + "=" + std::to_string(limit.count());
}

std::string without_time_limit(const std::string& text)
{
    return time_limit(ConnectionText{text}) == 0s ? text : std::string{time_limit_key} + "=0;" + text;
}

} // namespace ado
