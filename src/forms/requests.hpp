#pragma once

#include "core/variable.hpp"
#include "forms/types.hpp"

// The records with which controls ask their form: a command carries a pointer to one.
namespace forms {

class Cvencon;

namespace notification {
constexpr int selection_changed = 1;
constexpr int tree_request = 4;    // TreeRequest
constexpr int cell_request = 6;    // CellRequest
constexpr int cell_report = 7;     // CellReport
constexpr int tip_request = 9;     //
constexpr int scroll_request = 10; // lparam: the x that a container wants in view
constexpr int fixed_width = 11;    // int
constexpr int freeze = 13; // to a container; id: its first child that scrolls; lparam: the width that stays
} // namespace notification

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

// A cell was edited; a negative field is an event of the row.
struct CellReport {
    static constexpr int row_activated = -1;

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
