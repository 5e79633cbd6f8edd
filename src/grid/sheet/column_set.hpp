#pragma once

#include "forms/interfaces.hpp"

namespace grid {

struct SheetColumn {
    enum class Kind { text, number, check, image };

    int key = 0;        // its place when it was defined
    int control_id = 0; // by which the window knows it
    std::string caption = {};
    Kind kind = Kind::text;
    int x = 0;
    int width = 0;
    bool visible = true;
    bool editable = false;
    int alignment = 0; // of its caption, as in a `CellRequest`; it follows that of its cells

    int right() const { return x + width; }
};

// The columns of a sheet, in the order in which they are shown.
class SheetColumnSet : public forms::HeaderInterface {
public:
    std::vector<SheetColumn> all;

    // "'Nombre',20 'Visto',-5,1,0": caption, characters (negative: not editable), type, visible.
    void define(std::string_view line, int sheet_id, int character_width);

    bool has(int position) const { return position >= 0 && position < std::ssize(all); }
    int find_key(int key) const;        // -1
    void move_column(int from, int to); // -1 is the end

    // These answer the position that they were given when there is no other.
    int next_visible(int position) const;
    int previous_visible(int position) const;
    int first_visible() const { return std::max(next_visible(-1), 0); }
    int visible_offset(int position) const; // the widths before it
    int column_at_offset(int offset) const;

    std::string settings_text() const;
    void apply_settings_text(std::string_view text);

    int column_count() override { return std::ssize(all); }
    int column_offset(int column, int kind) override;
    std::vector<int> column_geometry(int kind) override;
    bool is_flat() override { return false; }
};

} // namespace grid
