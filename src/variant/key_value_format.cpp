/*
 * Reads and writes flat lists of names and values, with KeyValueRules deciding how items are
 * split, trimmed and ended. Parsing eats the text from the front, one comment or item at a time,
 * and never fails: what makes no item is passed over.
 */
#include "variant/key_value_format.hpp"

namespace vti {

namespace {

constexpr std::string_view blanks = " \t\n\r";
constexpr std::string_view line_ends = "\r\n";

std::string_view trimmed(std::string_view text)
{
    // For nothing but blanks both searches find npos, and the result is empty.
    text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
    return text.substr(0, text.find_last_not_of(blanks) + 1);
}

// The length of the comment that begins a text, 0 when none does. One that nobody closes ends
// with its line, so that it cannot swallow the settings behind it.
std::size_t comment_length(std::string_view text)
{
    if (!text.starts_with("//") && !text.starts_with("/*"))
        return 0;
    std::size_t close = text[1] == '*' ? text.find("*/", 2) : text.npos;
    return close == text.npos ? std::min(text.find_first_of(line_ends), text.size()) : close + 2;
}

} // namespace

int KeyValueFormat::parse(std::string_view text, ibundle& document) const
{
    std::string_view ends{&rules_.terminator, 1};
    if (line_ends.find(rules_.terminator) != line_ends.npos)
        ends = line_ends;
    while (!text.empty()) {
        if (rules_.trim)
            text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
        if (std::size_t length = rules_.comments ? comment_length(text) : 0) {
            text.remove_prefix(length);
            continue;
        }
        std::size_t end = text.find_first_of(ends);
        if (end == text.npos && !rules_.keep_last)
            break;
        std::string_view item = text.substr(0, end);
        text.remove_prefix(std::min(item.size() + 1, text.size()));
        std::size_t separator = item.find(rules_.separator);
        // The first separator splits, so "a:b:c" is a with "b:c". A CR LF pair leaves an empty
        // item between, which ends here too.
        if (separator == 0 || separator == item.npos)
            continue;
        std::string_view name = item.substr(0, separator);
        std::string_view value = item.substr(separator + 1);
        document[rules_.trim ? trimmed(name) : name] = rules_.trim ? trimmed(value) : value;
    }
    return 0;
}

void KeyValueFormat::write_to(const ibundle& document, std::string& text) const
{
    for (const auto& [key, value] : document) {
        text += key;
        text += rules_.separator;
        value.append_to(text);
        text += rules_.terminator;
    }
}

} // namespace vti
