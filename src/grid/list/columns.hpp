#pragma once

#include "forms/layout/options.hpp"
#include "grid/cells.hpp"
#include "grid/header/headings.hpp"
#include "window/messages.hpp"

namespace grid {

enum class EditorKind { none, field, choice, captioned_button, image_button, separator };

struct GridColumn {
    FieldId field;
    std::string name = {};
    ValueList items = {};
    bool read_only = false;
    bool secret = false;
    int most_characters = 0; // 0 without a limit
};

struct ColumnEditor {
    EditorKind kind = EditorKind::none;
    bool shown = kind != EditorKind::none;
    window::WindowRef window = {};

    bool takes_entries() const { return kind == EditorKind::field || kind == EditorKind::choice; }
};

// What a grid makes of "caption[|name],width,editor,field[:item|item...] ...". The marks before the width:
// "·" hidden at first, ">" expandable, "-" no editor, "K" secret, "L" suggestions, "R" rich text, "J"
// look-up. The editor: "b1" or "b2" a button, "c9" so many characters, "i" read-only, "S" a separator.
struct ColumnLayout {
    ColumnLayout(std::string_view text, int grid_id);

    std::vector<GridColumn> columns;
    std::vector<ColumnEditor> editors;
    std::vector<HeaderColumn> headings;
    std::string editor_items; // of the layout language; their ids are that of the grid + 1 + the column
};

std::string editor_button_caption();
forms::OptionLetters column_letters(); // of the editor

} // namespace grid
