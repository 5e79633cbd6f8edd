#pragma once

#include "grid/framework.hpp"
#include "grid/list/columns.hpp"

namespace forms {
class CvenT;
}

namespace grid {

class CvenVCAM;

// The strip below a grid with an editor for each column of the current row, and what the user enters there.
class RowEditors {
public:
    explicit RowEditors(CvenVCAM& grid)
        : grid_(grid)
    {
    }

    void use_strip(forms::CvenT& strip) { strip_ = &strip; }
    forms::CvenT& strip() const { return *strip_; }
    void define(std::vector<ColumnEditor> editors, std::string_view items);
    bool are_defined() const;
    bool are_on() const { return are_on_; }
    void switch_on(bool on);
    bool have_focus() const;
    int column_of(const WindowRef& editor) const; // -1

    void show(int column, bool shown);
    bool is_shown(int column) const { return has(column) && editors_[column].shown; }
    void place(); // under their columns
    void load();  // with the cells of the current row
    void focus(int column) const;
    bool finish(); // also an entry beside the grid; false when it is refused, and the user must go on with it
    void frame_column(int column) { framed_column_ = column; } // that whose editor has the focus; -1
    int framed_column() const { return framed_column_; }

    int handle_event(int column, EventMessage& event);

private:
    bool has(int column) const { return column >= 0 && column < std::ssize(editors_); }
    void load(int column);
    int handle_key(int column, EventMessage& event);
    int commit(int column, const EventMessage& event);
    void step(Position from, int step);
    bool focus_from(Position position, int step);

    CvenVCAM& grid_;
    forms::CvenT* strip_ = nullptr;
    std::vector<ColumnEditor> editors_; // by column, as defined
    bool are_on_ = false;
    bool was_refused_ = false;
    int framed_column_ = -1;
};

} // namespace grid
