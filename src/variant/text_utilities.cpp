#include "variant/text_utilities.hpp"

#include "core/text/digits.hpp"
#include "core/text/text_printf.hpp"

#include <random>

namespace dutil {

namespace {

constexpr std::string_view small_enye = "ñ";
constexpr std::string_view capital_enye = "Ñ";

std::string change_case(std::string_view text, char from, char to, std::string_view from_enye,
                        std::string_view to_enye)
{
    std::string result = replace_all(text, from_enye, to_enye);
    for (char& c : result) {
        if (c >= from && c < from + 26)
            c = static_cast<char>(c - from + to);
    }
    return result;
}

} // namespace

std::string to_lower(std::string_view text)
{
    return change_case(text, 'A', 'a', capital_enye, small_enye);
}

std::string to_upper(std::string_view text)
{
    return change_case(text, 'a', 'A', small_enye, capital_enye);
}

std::string replace_all(std::string_view text, std::string_view searched, std::string_view replacement)
{
    std::string result;
    std::size_t at;
    while (!searched.empty() && (at = text.find(searched)) != text.npos) {
        result.append(text.substr(0, at)).append(replacement);
        text.remove_prefix(at + searched.size());
    }
    return result.append(text);
}

std::vector<std::string> split(std::string_view text, std::string_view delimiter)
{
    std::vector<std::string> parts;
    while (!text.empty()) {
        std::size_t end = delimiter.empty() ? text.npos : text.find(delimiter);
        parts.emplace_back(text.substr(0, end));
        text.remove_prefix(end == text.npos ? text.size() : end + delimiter.size());
    }
    return parts;
}

std::string to_hex(std::string_view bytes)
{
    std::string text;
    text.reserve(2 * bytes.size());
    for (unsigned char byte : bytes)
        core::append_hexadecimal(text, byte, core::capital_hexadecimal);
    return text;
}

std::string new_guid_text()
{
    std::random_device random;
    return core::text_printf("%08X%08X%08X%08X", random(), random(), random(), random());
}

} // namespace dutil
