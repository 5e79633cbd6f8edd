#include "core/text/characters.hpp"

#include "core/text/encoding.hpp"
#include "core/text/letters.hpp"

#include <array>

namespace core {

namespace {

using Mapping = std::array<char32_t, 256>;

constexpr Mapping map_letters(std::u32string_view forms)
{
    Mapping mapping{};
    for (char32_t character = 0; character < mapping.size(); ++character)
        mapping[character] = character;
    for (std::size_t i = 0; i < forms.size(); ++i)
        mapping[upper_letters[i]] = mapping[lower_letters[i]] = forms[i];
    return mapping;
}

constexpr Mapping lower_mapping = map_letters(lower_letters);
constexpr Mapping upper_mapping = map_letters(upper_letters);
constexpr Mapping base_mapping = map_letters(base_letters);

char32_t mapped(const Mapping& mapping, char32_t character)
{
    return character < mapping.size() ? mapping[character] : character;
}

std::string mapped(const Mapping& mapping, std::string_view text)
{
    std::string result;
    result.reserve(text.size());
    for (std::size_t position = 0; position < text.size();)
        append_character(result, mapped(mapping, next_character(text, position)));
    return result;
}

} // namespace

char32_t next_wide_character(std::string_view text, std::size_t& position)
{
    std::size_t length = utf8_sequence_length(text.substr(position));
    if (length == 0)
        return ansi_character(text[position++]);
    // The first byte of 2, 3 or 4 bytes carries 5, 4 or 3 bits.
    char32_t character = static_cast<unsigned char>(text[position]) & (0x7F >> length);
    for (std::size_t i = 1; i < length; ++i)
        character = character << 6 | (text[position + i] & 0x3F);
    position += length;
    return character;
}

void append_character(std::string& text, char32_t character)
{
    auto tail = [&](int shift) { text += static_cast<char>(0x80 | (character >> shift & 0x3F)); };
    if (character < 0x80) {
        text += static_cast<char>(character);
    } else if (character < 0x800) {
        text += static_cast<char>(0xC0 | character >> 6);
        tail(0);
    } else if (character < 0x10000) {
        text += static_cast<char>(0xE0 | character >> 12);
        tail(6);
        tail(0);
    } else {
        text += static_cast<char>(0xF0 | character >> 18);
        tail(12);
        tail(6);
        tail(0);
    }
}

std::string utf8_of(std::u32string_view characters)
{
    std::string text;
    for (char32_t character : characters)
        append_character(text, character);
    return text;
}

std::size_t character_count(std::string_view text)
{
    std::size_t count = 0;
    for (std::size_t position = 0; position < text.size(); ++count)
        next_character(text, position);
    return count;
}

std::size_t character_position(std::string_view text, std::size_t n)
{
    std::size_t position = 0;
    for (; n > 0 && position < text.size(); --n)
        next_character(text, position);
    return position;
}

char32_t lower_character(char32_t character)
{
    return mapped(lower_mapping, character);
}

char32_t upper_character(char32_t character)
{
    return mapped(upper_mapping, character);
}

char32_t base_character(char32_t character)
{
    return mapped(base_mapping, character);
}

std::string str_lower(std::string_view text)
{
    return mapped(lower_mapping, text);
}

std::string str_upper(std::string_view text)
{
    return mapped(upper_mapping, text);
}

} // namespace core
