#pragma once

#include "forms/types.hpp"

// What controls offer besides being controls, found by `get_interface<T>()`.
namespace forms {

class Cveni;

struct Interface {
    virtual ~Interface() = default;
};

// For lists of several selected rows. A negative mode scrolls that row to the top and then adds.
namespace select_mode {
constexpr int none = 0;
constexpr int only = 1;
constexpr int add = 2;         // as the most recent
constexpr int add_quietly = 3; // leaves the list of selected rows as it is
} // namespace select_mode

// A row of a combo box.
struct ListRecord {
    std::string key = {};
    std::string text = {};
    std::string image = {};
    Colour colour = 0;
};

// Of list boxes, combo boxes, grids, sheets and the XML view. Row -1 is none.
struct ListInterface : Interface {
    virtual Cveni& owner() = 0;
    virtual int select(int row, int mode = select_mode::only) = 0;
    virtual int get_selection() = 0;
    virtual int count() = 0;
    virtual void set_current_column(int) {}
    virtual int current_column() { return 0; }
    virtual int select_previous(bool /*tell*/ = false) { return -1; }
    virtual int select_next(bool /*tell*/ = false) { return -1; }
    virtual std::string get_text(int /*row*/) { return {}; }
    virtual int set_records(std::span<const ListRecord>, int /*row*/) { return 0; } // translates the texts
    virtual int set_record_list(std::span<const ListRecord>, int /*row*/) { return 0; }
    virtual int set_items(std::span<const std::string>, int /*row*/) { return 0; }
    virtual int select_key(std::string_view) { return 0; }
    virtual std::string current_key() { return {}; }
    virtual int set_count(int /*count*/, int /*row*/, int /*flags*/) { return 0; }
    virtual int refresh_item(int /*row*/, bool /*reselect*/ = false) { return 0; }
    virtual void show_selection() {}
    virtual void set_companion(int /*id*/, int /*offset*/) {}
    virtual bool alternate_font() { return false; }
    virtual void set_alternate_font(bool) {}
    virtual std::vector<int>* selected_rows() { return nullptr; } // in the order of their selection
    virtual void use_selection_list(std::vector<int>*) {}
    virtual void set_drag_zone(int /*first limit*/, int /*second limit*/) {}
    virtual void reinsert_row(int) {}
};

// What forms need of the headings of a list; the grids derive their whole interface from it.
struct HeaderInterface : Interface {
    virtual int column_count() = 0;
    virtual int column_offset(int column,
                              int kind) = 0; // of a column from 1: kind 0 its width, else its left
    virtual std::vector<int> column_geometry(int kind) = 0; // for each place; kind 0 the widths
    virtual bool is_flat() = 0;                             // the rows are shown without their hierarchy
};

// Of the editors of source and rich text.
struct EditorInterface : Interface {
    enum class Format { plain, rtf };
    enum class Replace { all, selection };

    virtual std::string get_text(Format format = Format::plain) = 0;
    virtual int set_text(std::string_view text, Replace replace = Replace::all) = 0;
    virtual std::string get_selected_text() = 0;
    virtual int set_language(int syntax) = 0; // answers the one before
    virtual void set_editable(bool editable) = 0;
    virtual bool is_editable() = 0;
};

// Of a grid whose fields edit its current row: they tell it when they gain and lose the focus.
struct RowEditorHost : Interface {
    enum class Link { linked, unlinked };

    virtual void set_row_editor(int field_id, Link link) = 0;
};

} // namespace forms
