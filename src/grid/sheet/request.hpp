#pragma once

#include "forms/menu.hpp"
#include "grid/framework.hpp"

// What a sheet says to its row source and its window, besides the requests and reports of forms/requests.hpp.
namespace grid {

class SheetColumnSet;

struct SheetHit {
    enum class Kind { none = -1, heading, row_header, corner, border, cell_edge, cell, tabs, beyond_columns };

    Kind kind = Kind::none;
    int column = -1; // its position
    int row = -1;    // counted from the first in view
    Point point = {-1, -1};
    bool is_choice = false; // a cell with a check box or a drop-down box

    bool is_in_cell() const { return kind == Kind::cell || kind == Kind::cell_edge; }
    bool is_in_row() const { return is_in_cell() || kind == Kind::row_header; }
};

enum class SheetAlignment { of_column = -1, left = 0, right = 2, centre = 6 };
enum class SheetDirection { none, ascending, descending };

// Goes to the row source, and where that leaves it, to the window as the record of a `notify` message.
// Behind each code, what of the answer counts.
struct SheetRequest {
    enum class Code {
        bind = 0, // result, columns, own_record_text
        tab_changed = 2,
        opened = 3,
        heading_clicked = 10,
        row_clicked = 12,    // the result 0 refuses
        corner_clicked = 14, // the result 0 shows the sheet's menu
        read_rows = 16,
        row_count = 20,   // row_count
        cell = 21,        // result, text, check, font, text_colour, alignment
        record_text = 22, // result, text: the tip while the thumb is dragged
        editor_notification = 30,
        begin_edit = 31, // the result 0 refuses; else the editor has been filled
        end_edit = 32,   // veto, value_changed; the result `entry_refused` when the cell keeps its value
        key = 40,
        menu = 50,       // items may be added; the result 0 cancels
        delete_row = 60, // row_deleted
        insert_row = 61, // veto
        commit_row = 62, // veto, row_added
        cancel_row = 63, // row_deleted: it was among the rows. The row is -1 when it is not known any more
        value_changed = 70,
        row_added = 71,
        row_deleted = 72,
    };

    Code code;
    int result = 0;
    SheetHit hit = {};
    int row_count = 0;
    int tab = 0;
    bool own_record_text = false;
    std::shared_ptr<SheetColumnSet> columns = {};

    int row = 0;
    int column = 0; // its position
    int key = 0;
    int control_id = 0;
    SheetDirection direction = SheetDirection::none;
    bool order_changed = false;

    std::string text = {};
    int check = 0;
    const drawing::Cdibfon* font = nullptr;
    std::optional<Colour> text_colour = {};
    SheetAlignment alignment = SheetAlignment::of_column;
    Cdibdc* context = nullptr; // null when the cell is only measured
    Rect cell = {};

    int key_code = 0;
    bool control = false;
    bool shift = false;

    WindowRef editor = {};
    int editor_notification = 0;
    bool ended_by_scrolling = false; // or by Escape: the entry is not to be kept
    bool veto = false;
    bool value_changed = false;
    bool row_added = false;
    bool row_deleted = false;

    forms::Cmenu* menu = nullptr;
    int menu_owner = 0;
};

// wparam: the id of the sheet.
namespace sheet_message {
constexpr int recount = 1224;           // to the sheet
constexpr int recounted = 1225;         // to the sheet, which passes it on; lparam: the current row
constexpr int columns_changed = 40010;  // to the sheet
constexpr int row_changed = 40011;      // lparam: the current row
constexpr int row_drag_started = 41037; // to the top-level window
} // namespace sheet_message

} // namespace grid
