#include "ado/connection_text.hpp"

#include "core/text/text.hpp"

#include <algorithm>

namespace ado {

using core::str_trim;

namespace {

// A value in quotes or braces ends at its closing one; two of them stand for one.
std::string take_quoted(std::string_view& text)
{
    char close = text.front() == '{' ? '}' : text.front();
    std::string value;
    std::size_t at = 1;
    for (; at < text.size(); ++at) {
        if (text[at] == close && (at + 1 == text.size() || text[++at] != close))
            break;
        value += text[at];
    }
    text.remove_prefix(std::min(at, text.size()));
    return value;
}

} // namespace

ConnectionText::ConnectionText(std::string_view text)
{
    while (!text.empty()) {
        std::size_t equals = text.find_first_of("=;");
        std::string key{str_trim(text.substr(0, equals))};
        text.remove_prefix(std::min(equals, text.size()));
        std::string value;
        if (text.starts_with('=')) {
            text.remove_prefix(std::min(text.find_first_not_of(' ', 1), text.size()));
            if (!text.empty() && std::string_view{"\"'{"}.find(text.front()) != std::string_view::npos)
                value = take_quoted(text);
            else
                value = str_trim(text.substr(0, text.find(';')));
        }
        std::size_t end = text.find(';');
        text.remove_prefix(end == text.npos ? text.size() : end + 1);
        if (!key.empty())
            entries_.emplace_back(std::move(key), std::move(value));
    }
}

std::string ConnectionText::value(std::initializer_list<std::string_view> keys) const
{
    for (std::string_view key : keys)
        for (const auto& [name, value] : entries_)
            if (equal_names(name, key))
                return value;
    return {};
}

} // namespace ado
