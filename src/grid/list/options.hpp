#pragma once

#include "forms/layout/options.hpp"

namespace grid {

// The letters behind "VCAM"; options.cpp has their table.
struct GridOptions {
    static forms::OptionLetters option_letters();

    explicit GridOptions(std::string_view letters);
    // Of the header, the list and the strip of editors inside the grid.
    std::string content_layout(int grid_id) const;

    int selection_style; // 0 several rows, 1 one row, 2 and 3 one row that is not drawn selected
    int no_appending_line;
    int font, row_height;
    int alternate_font, alternate_row_height;
    int hover_cell;
    int selects_cells;
    int reports_steps;
    int companion_id;
    int focusable;
    int header_lines; // above the first
    int outside_header_id;
    int row_height_mode;
    int cell_cursor;
    int hands_drag_over;
    int sort_mode;
    int scrolling;
    int vertical_bar;
    int reports_editor_focus;
    int groups_id;
    int frozen_columns;
    int fixed_row_height;
    int no_header;
    int row_style;
    int link_columns;
    int opens_card;
    int filters;
};

// The ids of its parts.
namespace grid_part {
constexpr int header = 2;
constexpr int list = 3;
constexpr int strip = 4;
constexpr int export_button = 20;
} // namespace grid_part

constexpr std::string_view export_icon = "¡¡05001010BAR10";

} // namespace grid
