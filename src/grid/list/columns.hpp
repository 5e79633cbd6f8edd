#pragma once

#include "grid/cells.hpp"
#include "grid/header/headings.hpp"
#include "window/messages.hpp"

namespace grid {

enum class EditorKind { none, field, choice, captioned_button, image_button, separator };

struct GridColumn {
    FieldId field;
    std::string name = {};
    std::vector<std::string> items = {}; // of a choice: its cells are their numbers
    EditorKind editor_kind = EditorKind::none;
    window::WindowRef editor = {};
    bool editor_shown = false;

    bool takes_entries() const
    {
        return editor_kind == EditorKind::field || editor_kind == EditorKind::choice;
    }
    std::string shown_text(const core::Cvar& value) const;
};

// What a grid makes of "caption[|name],width,editor,field[:item|item...] ...". The marks before the width:
// "·" hidden at first, ">" expandable, "-" no editor, "K" secret, "L" suggestions, "R" rich text, "J"
// look-up. The editor: "b1" or "b2" a button, "c9" so many characters, "i" read-only, "S" a separator.
struct ColumnLayout {
    ColumnLayout(std::string_view text, int grid_id);

    std::vector<GridColumn> columns;
    std::vector<HeaderColumn> headings;
    std::string editor_items; // of the layout language; their ids are that of the grid + 1 + the column
};

std::string editor_button_caption();

} // namespace grid
