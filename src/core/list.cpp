#include "core/list.hpp"

namespace core {

void Clis<char>::normalize_lines()
{
    std::string lines;
    auto trim = [&lines] { lines.erase(lines.find_last_not_of(' ') + 1); };
    for (char c : *this) {
        if (c == '\n')
            trim();
        lines += c == '\t' || c == '\r' || c == '\x1A' ? ' ' : c;
    }
    trim();
    assign(lines);
}

} // namespace core
