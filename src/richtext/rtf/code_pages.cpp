#include "richtext/rtf/code_pages.hpp"

#include "core/text/characters.hpp"
#include "core/text/encoding.hpp"

#include <iconv.h>

namespace richtext {

namespace {

constexpr int macintosh_code_page = 10000;
constexpr int utf8_code_page = 65001;

// Of the font Symbol, from 0x20 and from 0xA0.
// clang-format off
constexpr std::u16string_view symbol_signs[] = {
    u" !∀#∃%&∋()∗+,−./0123456789:;<=>?"
    u"≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_"
    u"‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼",
    u"€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…⏐⎯↵"
    u"ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓"
    u"◊〈®©™∑⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪\uF8FF〉∫⌠⎮⌡⎞⎟⎠⎤⎥⎦⎫⎬⎭",
};
// clang-format on

constexpr std::pair<int, int> character_sets[] = {
    {2, western_code_page}, // signs, of which each font has its own
    {77, macintosh_code_page},
    {128, 932},
    {129, 949},
    {134, 936},
    {136, 950},
    {161, 1253},
    {162, 1254},
    {163, 1258},
    {177, 1255},
    {178, 1256},
    {186, 1257},
    {204, 1251},
    {222, 874},
    {238, 1250},
    {254, 437},
    {255, 850},
};

std::string converted(std::string_view bytes, iconv_t converter)
{
    std::string text(bytes.size() * 4, '\0');
    char* source = const_cast<char*>(bytes.data()); // only read
    char* target = text.data();
    std::size_t unread = bytes.size(), room = text.size();
    while (iconv(converter, &source, &unread, &target, &room) == static_cast<std::size_t>(-1) && room > 0) {
        *target++ = '?';
        --room;
        ++source;
        --unread;
    }
    iconv(converter, nullptr, nullptr, &target, &room);
    text.resize(text.size() - room);
    return text;
}

std::string symbols_to_utf8(std::string_view bytes)
{
    std::string text;
    for (unsigned char byte : bytes) {
        const std::u16string_view signs = symbol_signs[byte >> 7];
        const std::size_t index = (byte & 0x7Fu) - ' ';
        core::append_character(text, index < signs.size() ? signs[index] : core::ansi_character(byte));
    }
    return text;
}

} // namespace

int code_page_of_character_set(int character_set)
{
    for (auto [set, code_page] : character_sets)
        if (set == character_set)
            return code_page;
    return 0;
}

std::string code_page_to_utf8(std::string_view bytes, int code_page)
{
    if (code_page == western_code_page)
        return core::ansi_to_utf8(bytes);
    if (code_page == symbol_code_page)
        return symbols_to_utf8(bytes);
    if (code_page == utf8_code_page)
        return core::as_utf8(std::string{bytes});

    std::string name = code_page == macintosh_code_page ? "MACINTOSH" : "CP" + std::to_string(code_page);
    iconv_t converter = iconv_open("UTF-8", name.c_str());
    if (converter == reinterpret_cast<iconv_t>(-1))
        return core::ansi_to_utf8(bytes);
    std::string text = converted(bytes, converter);
    iconv_close(converter);
    return text;
}

} // namespace richtext
