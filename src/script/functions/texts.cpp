// Numbers, texts and colours. In the names, "a" is a text as people write numbers, "e" a plain one, "d" a
// real number and "l" a whole one.

#include "canvas/types.hpp"
#include "core/text/collation.hpp"
#include "core/text/encoding.hpp"
#include "core/text/number_separators.hpp"
#include "core/text/number_words.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text_printf.hpp"
#include "core/text/wildcards.hpp"
#include "core/translation/translation.hpp"
#include "drawing/text_measures.hpp"
#include "richtext/rtf.hpp"
#include "script/functions/functions.hpp"

#include <algorithm>
#include <cmath>

namespace script {

namespace {

using namespace core;

constexpr double next_to_zero = 0.00001;
// The page when a script names none. change_code_page looks just at whether a page is zero,
// positive or negative, so another positive number has the same effect.
constexpr int dos_code_page = 850;

Outcome in_words(Call& call)
{
    // A missing third argument reads as 0 and so gives the feminine.
    const Gender gender = call.integer(2) != 0 ? Gender::masculine : Gender::feminine;
    return call.answer(double_to_words(call.number(0), call.integer(1), gender));
}

Outcome format_number(Call& call)
{
    // A zero becomes an empty text unless the third argument is other than 0: 0.000004 with 2
    // decimals is empty, and with 2 and 1 it is formatted.
    if (std::abs(call.number(0)) < next_to_zero && call.integer(2) == 0)
        return call.answer(std::string{});
    // Without a second argument the decimals are -1, not 0, so that a missing count stays distinct
    // from a request for none.
    return call.answer(double_to_text_grouped(call.number(0), call.integer(1, -1)));
}

Outcome round_number(Call& call)
{
    // An integer is answered as it came, whatever decimals are asked for, and so stays an integer
    // for the script. Doubles, and the null that the form "ev" lets in, go through the rounding.
    return call[0].is_integer() ? call.answer(call[0])
                                : call.answer(round_to_decimals(call.integer(1), call.number(0)));
}

Outcome compare_texts(Call& call)
{
    return call.answer(str_compare(call.text(0), call.text(1), CompareMode::ignore_accents));
}

Outcome matches_search(Call& call)
{
    // pattern_compare gives 0 for a match, which scripts get as 1.
    return call.answer(pattern_compare(call.text(0), call.text(1)) == 0 ? 1 : 0);
}

Outcome break_lines(Call& call)
{
    using namespace drawing;
    return call.answer(wrap_text(nullptr, Wrapping::with_hyphens, call.text(0), call.integer(1)).text);
}

enum class CodePage { dos, windows };

// A text stands for its bytes in Windows-1252, and so does the answer. A page below 0 goes the other way.
Outcome change_code_page(Call& call, CodePage wanted)
{
    const std::string text = call.text(0);
    const int page = call.integer(1, dos_code_page);
    if (page == 0)
        return call.answer(text);
    // A negative page reverses the direction that the function's name gives. With 850, win2dos
    // goes to DOS and dos2win to Windows; with -850 it is the other way round.
    const bool to_dos = (page > 0) == (wanted == CodePage::dos);
    // To DOS, the DOS bytes are read again as Windows-1252: é is byte 0x82 in page 850, so the
    // script sees the character that Windows-1252 has at 0x82. Back, the inner utf8_to_ansi
    // recovers that byte and dos_to_utf8 reads it as é. The outer pair brings the answer down to
    // what Windows-1252 can hold.
    return call.answer(to_dos ? ansi_to_utf8(utf8_to_dos(text))
                              : ansi_to_utf8(utf8_to_ansi(dos_to_utf8(utf8_to_ansi(text)))));
}

Outcome decode_utf8(Call& call)
{
    // The characters are first turned back into bytes: "Ã©" gives C3 A9, which is é in UTF-8. The
    // outer pair then limits the answer to Windows-1252, as in change_code_page.
    return call.answer(ansi_to_utf8(utf8_to_ansi(as_utf8(utf8_to_ansi(call.text(0))))));
}

// One argument is a grey.
int colour_part(const Call& call, std::size_t position)
{
    // A missing part takes the value of the first, so 128 alone gives 128, 128, 128. Values
    // outside the range go to its nearest end: 300 becomes 255 and -5 becomes 0.
    return std::clamp(call.integer(position, call.integer(0)), 0, 255);
}

Outcome colour_number(Call& call)
{
    return call.answer(
        static_cast<int>(canvas::rgb(colour_part(call, 0), colour_part(call, 1), colour_part(call, 2))));
}

Outcome colour_text(Call& call)
{
    // Two digits for a part suffice because colour_part stays within 0 and 255: 255, 128, 0 gives
    // FF8000 and 16 alone gives 101010.
    return call.answer(
        text_printf("%02X%02X%02X", colour_part(call, 0), colour_part(call, 1), colour_part(call, 2)));
}

// d2a and formato share their formatting but not their defaults: d2a takes missing decimals as 0
// and does not empty a zero.
constexpr Function functions[] = {
    {"separadorMil", "", [](Call& call) { return call.answer(number_separators.thousands); }},
    {"separadorDec", "", [](Call& call) { return call.answer(std::string{number_separators.decimal}); }},
    {"letra", "*", in_words},
    {"formato", "v|vv|vvv", format_number},
    {"red", "ev|ni", round_number},
    {"a2d", "t", [](Call& call) { return call.answer(text_to_double(call.text(0))); }},
    {"e2d", "t", [](Call& call) { return call.answer(text_to_double_plain(call.text(0))); }},
    {"a2l", "t", [](Call& call) { return call.answer(text_to_int(call.text(0))); }},
    {"d2a", "*",
     [](Call& call) { return call.answer(double_to_text_grouped(call.number(0), call.integer(1))); }},
    {"d2e", "*", [](Call& call) { return call.answer(double_to_text(call.number(0), call.integer(1))); }},
    {"l2a", "*", [](Call& call) { return call.answer(int_to_text_grouped(call.integer(0))); }},
    {"l2e", "*", [](Call& call) { return call.answer(std::to_string(call.integer(0))); }},
    {"lensincmp", "vv", compare_texts},
    {"strreg", "vv", matches_search},
    {"strjustifica", "ti", break_lines},
    {"rtf2tex", "t", [](Call& call) { return call.answer(richtext::rtf_to_text(call.text(0))); }},
    {"lc", "t", [](Call& call) { return call.answer(translate(call.text(0))); }},
    {"win2dos", "t|tv", [](Call& call) { return change_code_page(call, CodePage::dos); }},
    {"dos2win", "t|tv", [](Call& call) { return change_code_page(call, CodePage::windows); }},
    {"utf8TOascii", "v", decode_utf8},
    {"rgb", "v|vvv", colour_number},
    {"xrgb", "v|vvv", colour_text},
};

} // namespace

Functions text_functions()
{
    return functions;
}

} // namespace script
