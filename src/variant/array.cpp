#include "variant/bundle.hpp"

namespace vti {

namespace {

// What an element stands for in a joined text.
const ivariant& joined_value(const avariant& element, std::string_view key, ibundle* output)
{
    const ibundle* bundle = element.get_if<ibundle>();
    if (!bundle)
        return element;
    if (key.empty())
        return bundle->size() == 1 ? bundle->begin()->second : element;
    const avariant* member = bundle->find(key);
    if (!member || member->is_null())
        return element;
    if (output)
        (*output)[member->to_string()] = *member;
    return *member;
}

} // namespace

ibundle& ivarray::add_bundle()
{
    return emplace_back(ibundle()).get<ibundle>();
}

std::string ivarray::join(std::string_view key, ibundle* output) const
{
    std::string text;
    for (const avariant& element : *this) {
        if (!text.empty())
            text += ',';
        joined_value(element, key, output).append_to(text);
    }
    return text;
}

std::string ivarray::join_quoted(std::string_view key, ibundle* output) const
{
    std::string text;
    for (const avariant& element : *this) {
        if (!text.empty())
            text += ',';
        const ivariant& value = joined_value(element, key, output);
        if (value.is_null() && &value != &element) {
            text += "NULL";
            continue;
        }
        text += '\'';
        for (char c : value.to_string())
            text.append(c == '\'' ? 2 : 1, c);
        text += '\'';
    }
    return text;
}

} // namespace vti
