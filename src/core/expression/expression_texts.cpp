/*
 * Supplies the functions that convert, cut, search and replace texts in expressions, as one
 * constant table that text_functions hands out. Most entries wrap a small lambda in function, and
 * the lambda's parameters are the arguments of the expression. Those that need the Cexp context,
 * atof and existe, are written by hand and pop their argument themselves. A helper that can fail
 * records the error first and then returns an empty optional, so no result is mistaken for a
 * value.
 */
#include "core/error_record.hpp"
#include "core/expression/expression_function.hpp"
#include "core/list.hpp"
#include "core/text/characters.hpp"
#include "core/text/encoding.hpp"
#include "core/text/number_words.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/text/wildcards.hpp"
#include "core/translation/translation.hpp"

namespace core {

namespace {

// The character that Windows-1252 has for a code; control characters are none.
std::string character(int code)
{
    std::string text;
    // A code outside this range, negative or above 255, gives an empty text and no error.
    if (code >= 32 && code < 256)
        append_character(text, ansi_character(static_cast<char>(code)));
    return text;
}

// A negative length leaves out as many characters at the end. Where no length remains, the rest
// is not cut.
std::string part(const std::string& text, int start, int length)
{
    if (length < 0)
        length += static_cast<int>(character_count(text));
    // A negative start counts as 0. Start and length are in characters, so the start is turned
    // into a position in the string before cutting.
    std::string rest = text.substr(character_position(text, std::max(start, 0)));
    // A length of 0 keeps the whole rest, which is what str with two arguments passes.
    return length > 0 ? str_left(rest, length) : rest;
}

std::string substitute(const std::string& text, const std::string& needle, const std::string& replacement,
                       Occurrences occurrences)
{
    Clis<char> result{text};
    result.replace_all(needle, replacement, occurrences);
    return result;
}

// Lines end in CR, LF, both or a written "\n".
std::string line(std::string_view text, int n)
{
    for (int i = 0;; ++i) {
        // A search that finds nothing gives npos, which is larger than any size, so the minimum
        // falls back to the end of the text.
        std::size_t end = std::min({text.find_first_of("\r\n"), text.find("\\n"), text.size()});
        if (i == n)
            return std::string{text.substr(0, end)};
        // Lines count from 0. Asking for one past the last, or for a negative one, gives an empty
        // text, the same as an empty line does.
        if (end == text.size())
            return {};
        // CR LF and the written "\n" take two characters, a lone CR or LF one. For "a\r\nb" and n
        // = 1, end is 1, three characters go and "b" is left.
        bool has_two = text.substr(end, 2) == "\r\n" || text[end] == '\\';
        text.remove_prefix(end + (has_two ? 2 : 1));
    }
}

std::optional<std::string> zero_filled(int number, int width)
{
    constexpr int widest = 255;
    // A negative width would make the format align to the left instead of filling with zeros. The
    // width counts the sign and cuts nothing: 7 with 3 gives "007", -7 gives "-07" and 1234 stays
    // "1234".
    if (width >= 0 && width <= widest)
        return text_printf("%0*d", width, number);
    error_printf("%s (%s) %d", translate("Función desconocida o parámetros incorrectos"), "itoz", width);
    return std::nullopt;
}

// Takes the whole ExpressionValue because a plain double would lose the number of decimals that
// the words need.
std::string in_words(const ExpressionValue& number, int masculine)
{
    return double_to_words(number.to_double(), number.decimals,
                           masculine ? Gender::masculine : Gender::feminine);
}

std::optional<int> fail(const std::string& message)
{
    // The text given by the expression becomes the error message. No value is ever returned; int
    // is there just to give the optional a type.
    error_text(message);
    return std::nullopt;
}

int read_real(Cexp& context, int)
{
    std::string text;
    // The context does the reading, so atof accepts numbers as the context's read_number does, the
    // same call the parser makes for a written number.
    return context.pop_text(text) ? -1 : put_result(context, context.read_number(text));
}

int has_value(Cexp& context, int)
{
    std::string name;
    // The argument is a text holding the name, as in existe("total"). A bare name would already
    // have been replaced by its value, or have failed, before the call.
    return context.pop_text(name) ? -1 : put_result(context, context.has_value(name) ? 1 : 0);
}

// A name may stand several times with different numbers of arguments, and the shorter form then
// fills in a fixed value, as letra does with 0 for feminine. Names are in small letters because
// the parser lowers the written name outside strict mode. For reg, a comparison result of 0 is a
// match and becomes 1.
constexpr ExpressionFunction functions[] = {
    {"atof", 1, false, read_real},
    {"existe", 1, false, has_value},
    function("a2d", [](const std::string& text) { return text_to_double(text); }),
    function("e2d", [](const std::string& text) { return text_to_double_plain(text); }),
    function("atoi", [](const std::string& text) { return text_to_int_plain(text); }),
    function("e2l", [](const std::string& text) { return text_to_int_plain(text); }),
    function("a2l", [](const std::string& text) { return text_to_int(text); }),
    function("itoa", [](int number) { return std::to_string(number); }),
    function("l2e", [](int number) { return std::to_string(number); }),
    function("l2a", [](int number) { return int_to_text_grouped(number); }),
    function("itoz", [](int number, int width) { return zero_filled(number, width); }),
    function("ftoa", [](double number) { return double_to_text(number); }),
    function("ftoa", [](double number, int decimals) { return double_to_text(number, decimals); }),
    function("d2e", [](double number) { return double_to_text(number); }),
    function("d2e", [](double number, int decimals) { return double_to_text(number, decimals); }),
    function("ftoaf", [](double number) { return double_to_text_grouped(number); }),
    function("ftoaf", [](double number, int decimals) { return double_to_text_grouped(number, decimals); }),
    function("d2a", [](double number) { return double_to_text_grouped(number); }),
    function("d2a", [](double number, int decimals) { return double_to_text_grouped(number, decimals); }),
    function("ftolet", [](ExpressionValue number) { return in_words(number, 0); }),
    function("d2let", [](ExpressionValue number) { return in_words(number, 0); }),
    function("letra", [](ExpressionValue number) { return in_words(number, 0); }),
    function("letra", [](ExpressionValue number, int masculine) { return in_words(number, masculine); }),
    function("l2let", [](int number) { return in_words({number}, 0); }),
    function("l2let", [](int number, int masculine) { return in_words({number}, masculine); }),
    function("chr", [](int code) { return character(code); }),
    function("len", [](const std::string& text) { return static_cast<int>(character_count(text)); }),
    function("may", [](const std::string& text) { return str_upper(text); }),
    function("may",
             [](const std::string& text, int upper) { return upper ? str_upper(text) : str_lower(text); }),
    function("strsimple", [](const std::string& text) { return str_collapse_blanks(text); }),
    function("str", [](const std::string& text, int start) { return part(text, start, 0); }),
    function("str", [](const std::string& text, int start, int length) { return part(text, start, length); }),
    function("sus",
             [](const std::string& text, const std::string& needle, const std::string& replacement) {
                 return substitute(text, needle, replacement, Occurrences::first);
             }),
    function("sus",
             [](const std::string& text, const std::string& needle, const std::string& replacement, int all) {
                 // Without this last argument just the first occurrence changes: "a" to "b" in
                 // "aaa" gives "baa". A value other than 0 gives "bbb".
                 return substitute(text, needle, replacement, all ? Occurrences::all : Occurrences::first);
             }),
    function("linea", [](const std::string& text, int n) { return line(text, n); }),
    function("reg", [](const std::string& text,
                       const std::string& search) { return pattern_compare(text, search) == 0 ? 1 : 0; }),
    function("error", [](const std::string& message) { return fail(message); }),
};

} // namespace

std::span<const ExpressionFunction> text_functions()
{
    // The span points into the constant table, which lives as long as the program, so callers need
    // no copy.
    return functions;
}

} // namespace core
