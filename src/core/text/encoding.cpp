#include "core/text/encoding.hpp"

#include "core/text/characters.hpp"

#include <cstdint>
#include <cstring>
#include <utility>

namespace core {

namespace {

// The bytes 80 to 9F of Windows-1252; the five that it leaves open keep their number.
constexpr std::u32string_view ansi_characters = U"€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8DŽ\x8F"
                                                U"\x90‘’“”•–—˜™š›œ\x9DžŸ";
static_assert(ansi_characters.size() == 32);

// The bytes 80 to FF of code page 850.
constexpr std::u32string_view dos_characters = U"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜø£Ø×ƒ"
                                               U"áíóúñÑªº¿®¬½¼¡«»░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐"
                                               U"└┴┬├─┼ãÃ╚╔╩╦╠═╬¤ðÐÊËÈıÍÎÏ┘┌█▄¦Ì▀"
                                               U"ÓßÔÒõÕµþÞÚÛÙýÝ¯´\xAD±‗¾¶§÷¸°¨·¹³²■\xA0";
static_assert(dos_characters.size() == 128);

// Texts that come from DOS hold only what Windows-1252 has.
constexpr std::u32string_view frames = U"░▒▓│┤╣║╠█■╗╝┐└├┼╚╔╬┘┌┴┬─╩╦═ı▄▀‗";
constexpr std::u32string_view plain_frames = U"¦¦¦¦¦¦¦¦¦¦+++++++++++------i_¯=";
static_assert(frames.size() == plain_frames.size());

constexpr std::u32string_view signs = U"‚„…†‡ˆ‰Š‹Œ‘’“”•–—˜™š›œŸ";
constexpr std::string_view dos_signs = "'\".\xC5\xCE^%S<O''\"\"\x07--~Ts>oY";
static_assert(signs.size() == dos_signs.size());

template <typename Characters, typename Convert>
std::string convert_bytes(Characters bytes, Convert character_of)
{
    std::string text;
    text.reserve(bytes.size());
    for (char byte : bytes)
        append_character(text, character_of(byte));
    return text;
}

template <typename Convert>
std::string convert_text(std::string_view text, Convert byte_of)
{
    std::string bytes;
    bytes.reserve(text.size());
    for (std::size_t position = 0; position < text.size();)
        bytes += static_cast<char>(byte_of(next_character(text, position)));
    return bytes;
}

char32_t dos_character(char byte)
{
    unsigned char number = static_cast<unsigned char>(byte);
    if (number < 0x80)
        return number;
    char32_t character = dos_characters[number - 0x80];
    std::size_t frame = frames.find(character);
    return frame == frames.npos ? character : plain_frames[frame];
}

char dos_byte(char32_t character)
{
    if (character < 0x80)
        return static_cast<char>(character);
    if (std::size_t place = dos_characters.find(character); place != dos_characters.npos)
        return static_cast<char>(0x80 + place);
    std::size_t sign = signs.find(character);
    return sign == signs.npos ? '?' : dos_signs[sign];
}

} // namespace

std::size_t utf8_sequence_length(std::string_view text)
{
    auto byte = [&](std::size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0; };
    int first = byte(0);
    if (first < 0x80)
        return text.empty() ? 0 : 1;
    std::size_t length = first < 0xC2 ? 0 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : first < 0xF5 ? 4 : 0;
    for (std::size_t i = 1; i < length; ++i) {
        if ((byte(i) & 0xC0) != 0x80)
            return 0;
    }
    // Longer than needed, half a surrogate pair, or beyond the last character.
    bool wrong = (first == 0xE0 && byte(1) < 0xA0) || (first == 0xED && byte(1) >= 0xA0) ||
                 (first == 0xF0 && byte(1) < 0x90) || (first == 0xF4 && byte(1) >= 0x90);
    return wrong ? 0 : length;
}

bool is_utf8(std::string_view text)
{
    while (!text.empty()) {
        if (std::uint64_t eight; text.size() >= sizeof eight) {
            std::memcpy(&eight, text.data(), sizeof eight);
            if ((eight & 0x8080808080808080) == 0) { // all ASCII
                text.remove_prefix(sizeof eight);
                continue;
            }
        }
        std::size_t length = utf8_sequence_length(text);
        if (length == 0)
            return false;
        text.remove_prefix(length);
    }
    return true;
}

// One damaged character must not garble all others. Bytes that make a character of Windows-1252 in UTF-8
// tell for UTF-8, those that belong to none against it, once for what is left of one; "É»" of Windows-1252
// makes one of a far language.
static bool is_damaged_utf8(std::string_view bytes)
{
    std::ptrdiff_t balance = 0;
    bool is_stray = false;
    for (std::size_t position = 0; position < bytes.size();) {
        const std::size_t length = utf8_sequence_length(bytes.substr(position));
        const char32_t character = next_character(bytes, position);
        const bool was_stray = std::exchange(is_stray, length == 0);
        if (is_stray)
            balance -= !was_stray;
        else if (length > 1)
            balance += ansi_byte(character) >= 0;
    }
    return balance >= 0;
}

std::string as_utf8(std::string bytes)
{
    constexpr std::string_view mark = "\xEF\xBB\xBF";
    const bool is_marked = bytes.starts_with(mark);
    if (is_marked)
        bytes.erase(0, mark.size());
    if (is_utf8(bytes))
        return bytes;
    if (!is_marked && !is_damaged_utf8(bytes))
        return ansi_to_utf8(bytes);
    std::string text; // a byte that belongs to no character is read as Windows-1252
    text.reserve(bytes.size());
    for (std::size_t position = 0; position < bytes.size();)
        append_character(text, next_character(bytes, position));
    return text;
}

char32_t ansi_character(char byte)
{
    unsigned char number = static_cast<unsigned char>(byte);
    return number >= 0x80 && number < 0xA0 ? ansi_characters[number - 0x80] : number;
}

int ansi_byte(char32_t character)
{
    if (character < 0x80 || (character >= 0xA0 && character < 0x100))
        return static_cast<int>(character);
    std::size_t place = ansi_characters.find(character);
    return place == ansi_characters.npos ? -1 : static_cast<int>(0x80 + place);
}

std::string ansi_to_utf8(std::string_view bytes)
{
    return convert_bytes(bytes, ansi_character);
}

std::string utf8_to_ansi(std::string_view text)
{
    return convert_text(text, [](char32_t character) {
        int byte = ansi_byte(character);
        return byte < 0 ? '?' : byte;
    });
}

std::string dos_to_utf8(std::string_view bytes)
{
    return convert_bytes(bytes, dos_character);
}

std::string utf8_to_dos(std::string_view text)
{
    return convert_text(text, dos_byte);
}

std::u16string utf8_to_wide(std::string_view text)
{
    std::u16string wide;
    wide.reserve(text.size());
    for (std::size_t position = 0; position < text.size();) {
        char32_t character = next_character(text, position);
        if (character < 0x10000) {
            wide += static_cast<char16_t>(character);
        } else {
            wide += static_cast<char16_t>(0xD7C0 + (character >> 10));
            wide += static_cast<char16_t>(0xDC00 + (character & 0x3FF));
        }
    }
    return wide;
}

std::string wide_to_utf8(std::u16string_view wide)
{
    auto is_half = [&](std::size_t i, char32_t first) {
        return i < wide.size() && (wide[i] & 0xFC00) == first;
    };
    std::string text;
    text.reserve(wide.size());
    for (std::size_t i = 0; i < wide.size(); ++i) {
        char32_t character = wide[i];
        if (is_half(i, 0xD800) && is_half(i + 1, 0xDC00))
            character = 0x10000 + ((character & 0x3FF) << 10) + (wide[++i] & 0x3FF);
        else if (is_half(i, 0xD800) || is_half(i, 0xDC00))
            character = 0xFFFD;
        append_character(text, character);
    }
    return text;
}

} // namespace core
