#pragma once

#include <span>
#include <string_view>

namespace report {

// A layout value that a script may leave open. It then reads as 0.
class Setting {
public:
    Setting() = default;
    Setting(int value)
        : value_(value)
        , is_set_(true)
    {
    }

    operator int() const { return value_; }
    bool is_set() const { return is_set_; }
    int value_or(int other) const { return is_set_ ? value_ : other; }

private:
    int value_ = 0;
    bool is_set_ = false;
};

// The layout of a band, column, row or cell, which scripts write as "40ah1ln". Lengths are pixels. Styles
// of lines are 0 none, 1 solid, 2 dotted and 3 dashed.
struct BoxModifiers {
    Setting x, y;   // on the page; open for a box that flows
    Setting width;  // a negative one is a share of what the fixed ones leave
    Setting height; // 0 is measured, a negative one is the most that a picture may take
    Setting horizontal, vertical;
    Setting span;

    Setting font, bold, italic, underline, strike_out, fixed_pitch, opaque;
    Setting character_width, font_size, text_colour, angle; // the size in tenths of a point
    Setting fill_character, justification, wrapping;

    Setting border_left, border_right, border_top, border_bottom, border_colour, border_width;
    Setting radius, corners_left, corners_right, corners_top, corners_bottom;

    // Around a whole row, but for some columns at each end.
    Setting frame_left, frame_right, frame_top, frame_bottom, frame_colour, frame_width;
    Setting unframed_left, unframed_right;

    Setting inner_left, inner_right, inner_top, inner_bottom, inner_fill;
    Setting outer_left, outer_right, outer_top, outer_bottom, outer_fill;

    Setting unused; // takes the letters that old scripts have and nothing reads

    int font_number() const { return font.value_or(1); }
    int horizontal_insets() const
    {
        return outer_left + outer_right + inner_left + inner_right + 2 * border_width;
    }
    int vertical_insets() const
    {
        return outer_top + outer_bottom + inner_top + inner_bottom + 2 * border_width;
    }
};

// Rounded, and kept within some hundred metres, so that the lengths of a box can be added up.
int to_pixels(double millimetres, double scale);

// What the text does not name stays as it was. The scale is pixels for a millimetre.
[[nodiscard]] int parse_box_modifiers(BoxModifiers& box, std::string_view text, double scale);

// Fills what is open, but the height.
void merge_box_modifiers(BoxModifiers& target, const BoxModifiers& source);

// Turns shares into widths that add up to the total. An open width is one share.
void distribute_column_widths(int total, std::span<BoxModifiers> columns);

} // namespace report
