#pragma once

#include "core/variable.hpp"
#include "forms/types.hpp"

// What controls tell those above them, and the records with which they ask. Each kind of control counts its
// codes on its own: the window of the event says whose they are.
namespace forms {

class Cvencon;

// The codes of commands (`Cveni::notify`).
namespace notification {
// code                                // sender: what comes with it
constexpr int selection_changed = 1;  // list: lparam, the most recent row or -1
constexpr int tip_request = 9;        // list: TipRequest
constexpr int fixed_width = 11;       // list: int, the width at its left that stays when it scrolls sideways
constexpr int sideways_switched = 15; // list: lparam, whether it now scrolls sideways
constexpr int drag = 512;             // list: a drag begins; or, with the id of another list, is over that
constexpr int prepare_drag = 513;     // list: the form fills in `drag_record`
constexpr int drop = 514;             // list: on the one with this id
constexpr int sort_request = 1;       // grid: lparam, a field, negative when descending, or 0; 0 accepts it
constexpr int tree_request = 4;       // tree: TreeRequest
constexpr int cell_request = 6;       // grid, sheet, tree, static, button: CellRequest
constexpr int cell_report = 7;        // grid, sheet, tree: CellReport
constexpr int widths_changed = 8;     // grid
constexpr int sorted = 10;            // grid: text, the signed number of the column; none for several
constexpr int filtered = 12;          // grid
constexpr int may_export = 17;        // grid: see `export_answer` there
constexpr int script_starts = 18;     // grid
constexpr int scroll_request = 10;    // row: lparam, the x that it wants in view
constexpr int zoom_selection = 1;     // drawing viewer: Rect; a form that handles it takes it
constexpr int print_start = 2;        // drawing viewer: lparam, whether it is a dump
constexpr int first_change = 1;       // editor: since the text was set or reported
constexpr int open_include = 2;       // editor: text, the file
constexpr int script_folder = 3;      // editor: the std::string that receives it
constexpr int cube_changed = 1;       // cube
} // namespace notification

// What a form tells a control in the same way.
namespace order {
constexpr int refresh_scrolled_part = 12; // list; as the id of a command with code 0
constexpr int freeze = 13;          // row; id: its first child that scrolls; lparam: the width that stays
constexpr int switch_sideways = 14; // list
} // namespace order

// Between the headings of a list and the grid around them. A signed position counts from 1 and is negative
// when descending.
namespace header_code {
// As `value` messages.
constexpr int sort = 1;           // lparam: a signed position, or 0; the answer 0 accepts it
constexpr int choose_order = 5;   // std::vector<int>, the signed positions so far
constexpr int sort_by_list = 6;   // the same; also to a header, which then marks and reports it
constexpr int order_read = 7;     //
constexpr int filter = 8;         // FilterRequest; to a header, for the position from 0 in lparam
constexpr int filter_open = 9;    // to a header; lparam: the position from 1 that is drawn pressed, or 0
constexpr int get_sort_list = 13; // to a header: std::vector<int> of signed columns
constexpr int set_sort_list = 14; // the same
constexpr int group_clicked = 15; // lparam: the position from 1
// As commands.
constexpr int layout_changed = 2; // lparam: 0; after a move the new and the old position; -1 when restored
constexpr int custom_item = 3;    // lparam: the position from 1 and, in its low half, the item
constexpr int wanted_width = 4;   // lparam: the position from 1; the answer is the width
constexpr int auto_scroll = 10;   // lparam: a `scroll` code
constexpr int columns_shown = 11; //
constexpr int scrolling = 15;     // to a header; lparam: whether its headings scroll
constexpr int field_names = 16;   // std::vector<std::string>, to be filled
} // namespace header_code

// In place of the field of a `CellReport`.
namespace row_event {
constexpr int activated = -1;
constexpr int context_menu = -3;
constexpr int became_current = -4;
constexpr int insert = -5; // before the row; -1 is the end. The answer 0 accepts
constexpr int remove = -6; // the same
constexpr int none_selected = -7;
constexpr int column_changed = -8; // the row is the column
// Of sheets.
constexpr int middle_click = -2;
constexpr int tab_changed = -7; // the row is the tab
constexpr int sort = -8; // the row is the field; the text "ASC", "DESC" or none. The answer 0: it is sorted
} // namespace row_event

// The form gives a cell its value, or draws it.
struct CellRequest {
    core::Cvar value = {};
    int row = -1;
    int field = 0; // the id of the list + 1 + the column; of a static or a button its own
    int min_width = 0;
    int check = 0;
    int alignment = -1; // 0 left, 1 centre, 2 right
    Colour text_colour = 0;
    int colour_code = 0;
    Cdibdc* context = nullptr; // null when only the value is wanted
    Rect cell = {};
    bool selected = false;
    bool hot = false;
    bool for_totals = false;
    std::string_view column_name = {};
};

// A cell was edited, or one of `row_event`.
struct CellReport {
    int row = 0;
    int field = 0;
    std::string text = {};
    const core::Cvar* value = nullptr;
};

struct TreeNode {
    int id = 0;
    int level = 0;
    bool expanded = false;
    bool highlighted = false;
};

struct TreeRequest {
    int node = 0;
    int code = -1;
    int level = 0;
    int result = 0;
    std::vector<TreeNode> children = {};
};

// Tells a form of a changed cell as its list would, and repaints the row: 0, or the form's negative answer.
int notify_list_row_changed(Cvencon& form, int list, int column, int row, std::string_view text);

} // namespace forms
