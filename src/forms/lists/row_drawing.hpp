#pragma once

#include "forms/types.hpp"

// What lists and combo boxes share.
namespace forms {

// With the message `draw_item`: the form draws the content of a row over its background.
struct DrawItem {
    int id = 0; // of the list
    int row = 0;
    Rect area = {};
    Cdibdc* context = nullptr; // with the list's font and the colour for the row's texts
    bool selected = false;
    bool focused = false;
    bool in_field = false; // of a closed combo box
    int data = 0;          // of a combo box: the number that the row's text begins with
};

// With the message `measure_item`: the form may change the height.
struct MeasureItem {
    int id = 0;
    int row = 0;
    int height = 0;
};

// In the colour of a selection, which also sets that of texts, or else with the context's brush.
void paint_item_background(Cdibdc& context, Rect area, bool selected);

std::vector<std::string> rows_of_caption(std::string_view caption);         // "one|two;ignored"
std::vector<int> order_of(std::span<const std::string> texts, bool sorted); // the text of each row
Colour colour_to_read_on(Colour background);

} // namespace forms
