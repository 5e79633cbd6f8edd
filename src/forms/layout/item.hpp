#pragma once

#include "forms/control.hpp"

namespace forms {

struct SizeGroup {
    int size = unset;
    int margin_before = unset;
    int margin_after = unset;
    int inner = unset;
};

// "210:Sl0j2,'Code',-1:m,y1+2": an id, a type code with its options, a caption, a width and a height.
struct LayoutItem {
    int id = 0; // 0 when it has none of its own
    std::string code = {};
    std::string caption = {};
    SizeGroup width = {};
    SizeGroup height = {};
};

LayoutItem parse_layout_item(std::string_view text, int unit);

// "PAC" becomes a button with the caption and image of "Acepta"; other codes stay as they are.
void expand_standard_button(std::string& code, std::string& caption);

// A size such as "20x0" or "d+m" in pixels; `unset` when it is none. Unit 0 is 4 pixels.
int layout_size(std::string_view expression, int unit);

// The next piece of a text, up to a separator outside quotes and brackets. A group that is not closed is
// no group.
std::string_view take_piece(std::string_view& rest, char separator);

} // namespace forms
