#include "core/error_record.hpp"
#include "core/expression/expression.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "drawing/interface_style.hpp"
#include "forms/layout/item.hpp"

namespace forms {

using namespace core;

namespace {

constexpr int usual_unit = 4;
constexpr int button_height = 23;
constexpr std::string_view number_characters = "0123456789.";
constexpr std::string_view term_characters =
    "0123456789.abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";

int pixels_of(char letter, int font_number, int unit)
{
    const drawing::Cdibfon& font = drawing::interface_font(font_number);
    switch (letter) {
    case 'm':
        return unit;
    case 'n':
        return unit / 2;
    case 'b':
        return button_height;
    case 'i':
        return 2;
    case 'h':
    case 'v':
        return scroll_bar_thickness;
    case 'd':
        return scroll_bar_thickness + 2;
    case 'x':
        return font.average_width();
    case 'y':
        return font.line_height();
    case 'z':
        return font.character_height();
    case 'Z':
        return std::max(font.character_height(), font_number == 2 ? 32 : 16);
    default:
        return 1;
    }
}

// A number, a letter and the digit of a font, each optional.
double layout_unit_value(std::string_view term, int unit)
{
    const std::size_t letter = term.find_first_not_of(number_characters);
    const double count = letter == 0 ? 1 : text_to_double_plain(term.substr(0, letter));
    if (letter == term.npos)
        return count;
    const char digit = letter + 1 < term.size() ? term[letter + 1] : '1';
    return count * pixels_of(term[letter], digit >= '0' && digit <= '4' ? digit - '0' : 1, unit);
}

int within_limits(double pixels)
{
    return static_cast<int>(std::clamp<double>(pixels, -largest_size, largest_size));
}

// What stands before a bracket is a function of the evaluator.
std::string with_terms_in_pixels(std::string_view expression, int unit)
{
    std::string plain;
    while (!expression.empty()) {
        const std::size_t length = std::min(expression.find_first_not_of(term_characters), expression.size());
        const std::string_view piece = expression.substr(0, std::max<std::size_t>(length, 1));
        expression.remove_prefix(piece.size());
        if (length == 0 || expression.starts_with('(') ||
            piece.find_first_not_of(number_characters) == piece.npos)
            plain += piece;
        else
            plain += std::to_string(within_limits(layout_unit_value(piece, unit)));
    }
    return plain;
}

} // namespace

int layout_size(std::string_view expression, int unit)
{
    expression = trim_view(expression);
    unit = unit == 0 ? usual_unit : unit;
    const bool is_negative = expression.starts_with('-');
    const std::string_view term = expression.substr(is_negative);
    if (term.empty())
        return unset;
    if (term.find_first_not_of(term_characters) == term.npos)
        return within_limits((is_negative ? -1 : 1) * layout_unit_value(term, unit));

    Cerror_mute quiet;
    Cexp evaluator;
    evaluator.notation = Cexp::Notation::point_and_comma;
    int pixels = 0;
    if (evaluator.evaluate_expression_int(with_terms_in_pixels(expression, unit), pixels) != 0)
        return unset;
    return within_limits(pixels);
}

} // namespace forms
