// How values look as texts, in log entries and where a text is asked of any value. Replies are
// written by the formats.

#include "variant/bundle.hpp"

#include <charconv>

namespace vti {

namespace {

template <typename... Format>
void append_number(std::string& text, auto number, Format... format)
{
    char digits[400]; // the largest real number has 309 before its point
    text.append(digits, std::to_chars(digits, std::end(digits), number, format...).ptr);
}

// A value inside a bundle or an array.
void append_inner(std::string& text, const ivariant& value)
{
    const auto* inner = value.get_if<std::string>();
    if (!inner && !value.is_null())
        return value.append_to(text);
    text += '"';
    if (inner) {
        for (char c : *inner) {
            if (c == '"')
                text += '\\';
            text += c;
        }
    }
    text += '"';
}

void append_attributes(std::string& text, std::string_view label, std::string_view key, const avariant& value)
{
    if (value.attributes().empty())
        return;
    text.append("{\"").append(label).append(key).append("\":");
    for (const auto& [name, attribute] : value.attributes()) {
        text.append("\"").append(name).append("\":");
        append_inner(text, attribute);
    }
    text += '}';
}

void append_bundle(std::string& text, const ibundle& bundle)
{
    text += '{';
    std::string_view separator;
    for (const auto& [key, value] : bundle) {
        text.append(separator).append("\"").append(key).append("\":");
        append_inner(text, value);
        append_attributes(text, "atrib_", key, value);
        separator = ", ";
    }
    text += '}';
}

void append_array(std::string& text, const ivarray& array)
{
    text += '[';
    std::string_view separator;
    for (const avariant& value : array) {
        text += separator;
        append_inner(text, value);
        append_attributes(text, "atributos", "", value);
        separator = ",";
    }
    text += ']';
}

} // namespace

void ivariant::append_to(std::string& text) const
{
    if (const auto* held = get_if<std::string>())
        text += *held;
    else if (const auto* whole = get_if<std::int64_t>())
        append_number(text, *whole);
    else if (const auto* real = get_if<double>())
        append_number(text, *real, std::chars_format::fixed, 6);
    else if (const auto* boolean = get_if<bool>())
        text += *boolean ? '1' : '0';
    else if (const auto* character = get_if<char>())
        text += *character;
    else if (const auto* date = get_if<idate>())
        text += date->format("%d-%m-%Y");
    else if (const auto* time = get_if<itime>())
        text += time->format("%H:%M:%S");
    else if (const auto* moment = get_if<icalendar>())
        text += moment->format("%a %b %e %H:%M:%S %Y\n");
    else if (const auto* binary = get_if<ibinary>())
        text += binary->bytes;
    else if (const auto* memo = get_if<imemo>())
        text += memo->bytes;
    else if (const auto* bundle = get_if<ibundle>())
        append_bundle(text, *bundle);
    else if (const auto* array = get_if<ivarray>())
        append_array(text, *array);
    else if (const auto* value = get_if<avariant>())
        text += value->is_null() ? "NULL" : value->to_string();
}

std::string ivariant::to_string() const
{
    std::string text;
    append_to(text);
    return text;
}

std::string ibundle::to_json_text() const
{
    std::string text;
    append_bundle(text, *this);
    return text;
}

std::string ivarray::to_string() const
{
    std::string text;
    append_array(text, *this);
    return text;
}

} // namespace vti
