#include "core/list.hpp"

namespace core {

void Clis<char>::replace_all(std::string_view needle, std::string_view replacement, Occurrences occurrences,
                             Skip skip)
{
    std::string result;
    std::string_view rest = *this;
    for (std::size_t found; (found = str_find(rest, needle, CompareMode::exact, skip)) != rest.npos;) {
        result.append(rest.substr(0, found)).append(replacement);
        rest.remove_prefix(found + needle.size());
        if (occurrences == Occurrences::first)
            break;
    }
    result += rest;
    assign(result);
}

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
