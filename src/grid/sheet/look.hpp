#pragma once

#include "grid/framework.hpp"

#include "drawing/font.hpp"

#include <string>

namespace grid {

// What of a sheet's look its settings hold, as texts. An empty one leaves its part as it is.
struct SheetAppearance {
    std::string sub_name = {}; // sets apart the stored columns of sheets of one name
    std::string font = {};
    std::string text_colour = {}; // "255 0 0"
    std::string background = {};
};

struct SheetLook {
    drawing::Cdibfon font;
    Colour text = canvas::black;
    Colour background = canvas::white;
    Colour lines = 0xC0C0C0;
    bool horizontal_lines = true;
    bool vertical_lines = true;
    bool raised = true;
    bool alternate_rows = false;

    int row_height() const; // even
    Colour row_colour(int row) const;

    SheetAppearance texts() const;
    void apply(const SheetAppearance& appearance);
};

} // namespace grid
