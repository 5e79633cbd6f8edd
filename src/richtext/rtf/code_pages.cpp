#include "richtext/rtf/code_pages.hpp"

#include "core/text/characters.hpp"
#include "core/text/collation.hpp"
#include "core/text/encoding.hpp"

#include <iconv.h>

#include <algorithm>
#include <span>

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

// What letters and forms take from fonts that hardly any machine has: boxes, ticks, bullets and arrows. Other
// signs stay the letters that they are typed with.
struct Sign {
    unsigned char byte;
    char16_t character;
};
constexpr Sign wingdings_signs[] = {
    {0x22, u'✂'}, {0x28, u'☎'}, {0x2A, u'✉'}, {0x3F, u'✍'}, {0x46, u'☞'}, {0x4A, u'☺'}, {0x4C, u'☹'},
    {0x6C, u'●'}, {0x6E, u'■'}, {0x6F, u'□'}, {0x70, u'□'}, {0x71, u'❑'}, {0x72, u'❒'}, {0x75, u'◆'},
    {0x76, u'❖'}, {0x9F, u'•'}, {0xA1, u'○'}, {0xA7, u'▪'}, {0xA8, u'☐'}, {0xAB, u'★'}, {0xD8, u'➢'},
    {0xDF, u'←'}, {0xE0, u'→'}, {0xE1, u'↑'}, {0xE2, u'↓'}, {0xE8, u'➔'}, {0xF0, u'⇨'}, {0xFB, u'✗'},
    {0xFC, u'✓'}, {0xFD, u'☒'}, {0xFE, u'☑'},
};
constexpr Sign wingdings_2_signs[] = {
    {0x4F, u'✗'}, {0x50, u'✓'}, {0x51, u'☒'}, {0x52, u'☑'}, {0x53, u'☒'}, {0x54, u'☒'}, {0xA3, u'☐'},
};
// clang-format on

constexpr std::pair<std::string_view, int> sign_faces[] = {
    {"Symbol", symbol_code_page},
    {"Wingdings", wingdings_code_page},
    {"Wingdings 2", wingdings_2_code_page},
};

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

std::string signs_to_utf8(std::string_view bytes, std::span<const Sign> signs)
{
    std::string text;
    for (unsigned char byte : bytes) {
        const auto sign = std::ranges::find(signs, byte, &Sign::byte);
        core::append_character(text, sign == signs.end() ? core::ansi_character(byte) : sign->character);
    }
    return text;
}

} // namespace

int code_page_of_signs(std::string_view face)
{
    for (auto [name, code_page] : sign_faces)
        if (core::same_in_any_case(name, face))
            return code_page;
    return 0;
}

std::string sign_at(int number, int code_page)
{
    if (is_of_signs(code_page) && number >= 0xF020)
        number -= 0xF000;
    return number > 0xFF ? core::wide_to_utf8(std::u16string(1, static_cast<char16_t>(number)))
                         : code_page_to_utf8(std::string(1, static_cast<char>(number)), code_page);
}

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
    if (code_page == wingdings_code_page)
        return signs_to_utf8(bytes, wingdings_signs);
    if (code_page == wingdings_2_code_page)
        return signs_to_utf8(bytes, wingdings_2_signs);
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
