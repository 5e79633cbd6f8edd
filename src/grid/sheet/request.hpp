#pragma once

#include "forms/menu.hpp"
#include "grid/framework.hpp"

// What a sheet says to its window, besides the requests and reports of forms/requests.hpp.
namespace grid {

struct SheetHit {
    enum class Kind { none = -1, heading, row_header, corner, border, cell_edge, cell, beyond_columns = 7 };

    Kind kind = Kind::none;
    int column = -1; // its position
    int row = -1;    // counted from the first in view
    Point point = {-1, -1};

    bool is_in_cell() const { return kind == Kind::cell || kind == Kind::cell_edge; }
    bool is_in_row() const { return is_in_cell() || kind == Kind::row_header; }
};

// The record of a `notify` message.
struct SheetRequest {
    enum class Code {
        opened = 3,
        heading_clicked = 10, // when the window has not sorted
        row_clicked = 12,     // the result 0 refuses
        corner_clicked = 14,  // the result 0 shows the sheet's menu
        row_count = 20,
        key = 40,
        menu = 50, // items may be added; the result 0 cancels
        value_changed = 70,
        row_added = 71,
        row_deleted = 72,
    };

    Code code;
    int result = 0;
    SheetHit hit = {};
    int row_count = 0;
    int row = 0;
    int column = 0;
    int key = 0;
    int direction = 0; // 0 none, 1 ascending, 2 descending
    std::string text = {};
    int key_code = 0;
    bool control = false;
    bool shift = false;
    forms::Cmenu* menu = nullptr;
    int menu_owner = 0;
};

// In place of the field of a `CellReport`, besides those of protocol.hpp.
namespace sheet_event {
constexpr int middle_click = -2;
constexpr int sort = -8; // the row is the field; the text "ASC", "DESC" or none. The answer 0: it is sorted
} // namespace sheet_event

// wparam: the id of the sheet.
namespace sheet_message {
constexpr int recount = 1224;           // to the sheet
constexpr int recounted = 1225;         // to the sheet, which passes it on; lparam: the current row
constexpr int columns_changed = 40010;  // to the sheet
constexpr int row_changed = 40011;      // lparam: the current row
constexpr int row_drag_started = 41037; // to the top-level window
} // namespace sheet_message

} // namespace grid
