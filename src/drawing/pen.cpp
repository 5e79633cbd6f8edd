/*
 * Builds pens, brushes and colours from stock kinds or from short texts with numbers between
 * colons. The pen text is cut down to its part behind the letter, split into numbers, completed
 * where channels are missing and handed to `alta`, where the stock pens end up too. `alta` also
 * decides whether the canvas draws the pen's style or the dashes are left to the line drawing of
 * the context.
 */
#include "drawing/pen.hpp"

#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text_printf.hpp"

namespace drawing {

using canvas::rgb;

namespace {

std::vector<int> numbers_of(std::string_view text)
{
    std::vector<int> numbers;
    for (const std::string& part : core::split_to_list(text, ':'))
        numbers.push_back(core::text_to_int_plain(part));
    return numbers;
}

PenStyle style_of_code(int code)
{
    constexpr PenStyle styles[] = {PenStyle::dot, PenStyle::dash_dot_dot, PenStyle::dash_dot, PenStyle::dash};
    // Code 1 is a dot and code 4 a dash; 0 and anything above 4 give a solid line.
    return code >= 1 && code <= 4 ? styles[code - 1] : PenStyle::solid;
}

} // namespace

void Cdibpen::alta(PenStyle style, int width, Colour colour, int dash_length)
{
    // With own dashes the canvas gets a solid pen, because each dash is then drawn as a short line
    // of its own. The wanted pattern is kept in `dash_style_`. A pen of style none stays none.
    value_ = {dash_length != 0 && style != PenStyle::none ? PenStyle::solid : style, width, colour};
    dash_length_ = dash_length;
    dash_style_ = dash_length != 0 ? style : PenStyle::solid;
}

void Cdibpen::alta_stock(StockPen pen)
{
    alta(pen == StockPen::none ? PenStyle::none : PenStyle::solid, 1,
         pen == StockPen::white ? canvas::white : canvas::black);
}

void Cdibpen::alta_text(std::string_view text)
{
    std::size_t letter = text.find('r');
    if (letter == text.npos)
        return alta_stock(StockPen::none);
    text.remove_prefix(letter + 1);
    bool has_code = !text.empty() && text[0] >= '0' && text[0] <= '9';
    // A letter with neither a digit nor a colon behind it means the plain black pen.
    if (!has_code && !text.starts_with(':'))
        return alta_stock(StockPen::black);

    // What follows may belong to other letters.
    std::vector<int> numbers = numbers_of(text.substr(0, text.find_first_not_of("0123456789:")));
    // Style, width and red are filled up with 0 first, then green and blue copy the last number.
    // "r1:2:255" thus becomes 1, 2, 255, 255, 255, which is white, while "r1:2" becomes black.
    numbers.resize(std::max<std::size_t>(numbers.size(), 3));
    while (numbers.size() < 5)
        numbers.push_back(numbers.back()); // a missing channel repeats the one before
    // Only a written 0 means no pen; a text that goes on with a colon passes this test.
    if (has_code && numbers[0] == 0)
        return alta_stock(StockPen::none);
    alta(style_of_code(numbers[0]), numbers[1], rgb(numbers[2], numbers[3], numbers[4]));
}

void Cdibbru::alta_stock(StockBrush brush)
{
    // In the order of `StockBrush`. `none` has no grey here and must be dealt with before the
    // array is indexed.
    constexpr int greys[] = {255, 192, 128, 64, 0};
    if (brush == StockBrush::none) {
        value_ = canvas::no_brush;
        return;
    }
    int grey = greys[static_cast<int>(brush)];
    alta(rgb(grey, grey, grey));
}

Colour parse_color(std::string_view text)
{
    // Any other name with this prefix gives the button face.
    if (text.starts_with("COLOR_"))
        return text == "COLOR_INFOBK" ? system_colour::info : system_colour::button_face;
    if (text.find(':') == text.npos)
        return static_cast<Colour>(core::text_to_int_plain(text));
    std::vector<int> channels = numbers_of(text);
    // Missing channels become 0 here, unlike in a pen, and extra ones are dropped: "10:20" is 10,
    // 20, 0.
    channels.resize(3);
    return rgb(channels[0], channels[1], channels[2]);
}

std::string format_color(Colour colour)
{
    return core::text_printf("%d:%d:%d", canvas::red_of(colour), canvas::green_of(colour),
                             canvas::blue_of(colour));
}

} // namespace drawing
