#pragma once

#include "drawing/types.hpp"

namespace drawing {

enum class StockPen { white = 6, black = 7, none = 8 };
enum class StockBrush { white, light_grey, grey, dark_grey, black, none };

class Cdibpen {
public:
    // With a dash length, horizontal and vertical lines get dashes of that many pixels (single dots
    // that far apart when it is negative), also when the pen is wide; other lines are solid.
    void alta(PenStyle style, int width, Colour colour, int dash_length = 0);
    void alta_stock(StockPen pen);
    void alta_handle(const Cdibpen& other) { *this = other; }

    // "r1:2:255:0:0": behind the letter a style, a width and a colour. No pen without the letter.
    void alta_text(std::string_view text);
    void libera() { *this = {}; }

    const canvas::Pen& value() const { return value_; }
    int dash_length() const { return dash_length_; }
    PenStyle dash_style() const { return dash_style_; }
    bool has_own_dashes() const { return dash_length_ != 0 && dash_style_ != PenStyle::solid; }

private:
    canvas::Pen value_;
    int dash_length_ = 0;
    PenStyle dash_style_ = PenStyle::solid;
};

class Cdibbru {
public:
    void alta(Colour colour) { value_ = {colour}; }
    void alta_stock(StockBrush brush);
    void alta_handle(const Cdibbru& other) { *this = other; }
    void libera() { *this = {}; }

    const canvas::Brush& value() const { return value_; }

private:
    canvas::Brush value_;
};

// "red:green:blue", the number of a colour, or the name of a system colour ("COLOR_INFOBK").
Colour parse_color(std::string_view text);
std::string format_color(Colour colour);

} // namespace drawing
