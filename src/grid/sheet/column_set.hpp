#pragma once

#include "grid/sheet/request.hpp"

namespace database {
class Ccursor;
}

namespace grid {

class Csheet;

struct SheetColumn {
    enum class Kind {
        text,
        number,
        check,
        drop_down,        // whoever hears that it drops fills its list
        cursor_drop_down, // its list holds those rows of the cursor that match what is typed
        image,
    };

    int key = 0;        // its place when it was defined
    int control_id = 0; // by which the window knows it
    std::string caption = {};
    std::string sort_text = {}; // without one it cannot be sorted
    Kind kind = Kind::text;
    int x = 0;
    int width = 0;
    bool visible = true;
    bool editable = false;
    bool available = true;                           // else it is never shown
    SheetAlignment alignment = SheetAlignment::left; // of its caption too; it follows that of its cells
    std::shared_ptr<database::Ccursor> cursor = {};
    std::string list_field = {}; // of the cursor

    int right() const { return x + width; }
    bool drops_down() const { return kind == Kind::drop_down || kind == Kind::cursor_drop_down; }
    bool is_choice() const { return kind == Kind::check || drops_down(); }
};

// The columns of a sheet, in the order in which they are shown, and the mark of the sorted one.
class SheetColumnSet : public forms::HeaderInterface {
public:
    std::vector<SheetColumn> all;

    // "'Nombre',20 'Visto',-5,1,0": caption, characters (negative: not editable), type, visible.
    explicit SheetColumnSet(Csheet& sheet, std::string_view line = {});

    void add_column(SheetColumn column);
    bool has(int position) const { return position >= 0 && position < std::ssize(all); }
    int find_key(int key) const;        // -1
    void move_column(int from, int to); // -1 is the end
    void set_caption_by_key(int key, std::string_view caption);
    void set_visible_by_key(int key, bool visible);
    bool can_hide(const SheetColumn& column) const; // the last one keeps the menu that shows the others

    // These answer the position that they were given when there is no other.
    int next_visible(int position) const;
    int previous_visible(int position) const;
    int first_visible() const { return std::max(next_visible(-1), 0); }
    int visible_offset(int position) const; // the widths before it
    int column_at_offset(int offset) const;

    // The visible and editable columns; -1 when there is none.
    int next_editable(int position, int step) const;
    int first_editable() const { return next_editable(-1, 1); }
    int last_editable() const { return next_editable(std::ssize(all), -1); }

    int sorted_key() const { return sorted_key_; } // -1
    SheetDirection sorted_direction() const { return sorted_direction_; }
    void set_sort_mark(int key, SheetDirection direction);
    void clear_sort_mark() { set_sort_mark(-1, SheetDirection::none); }

    std::string settings_text() const;
    void apply_settings_text(std::string_view text);

    // As the header of a list, whose columns count from 1. Captions and visibility are set by key, and all
    // else goes by position.
    int column_count() override { return std::ssize(all); }
    int column_offset(int column, int kind) override;
    std::vector<int> column_geometry(int kind) override;
    bool is_flat() override { return false; }
    void set_sort_column(int signed_column); // negative when descending, 0 for no order
    int sort_column() const;
    void set_caption(int column, std::string_view caption) { set_caption_by_key(column - 1, caption); }
    std::optional<std::string> caption_at(int column) const;
    void set_width(int column, int width);
    int set_visible(int column, bool visible); // 1 without such a column
    bool is_visible(int column) const { return has(column - 1) && all[column - 1].visible; }

private:
    void refresh();

    Csheet& sheet_;
    int sorted_key_ = -1;
    SheetDirection sorted_direction_ = SheetDirection::none;
};

} // namespace grid
