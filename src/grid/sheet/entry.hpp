#pragma once

#include "grid/sheet/column_set.hpp"

#include <optional>

namespace grid {

class Csheet;

// What the user is entering into a sheet: a cell in its editor, and the new row that it may belong to. The
// functions answer whether it could be done. What the row source refuses stays open: the user must go on with
// it.
class SheetEntry {
public:
    explicit SheetEntry(Csheet& sheet)
        : sheet_(sheet)
    {
    }

    // The cell.
    bool is_open() const { return cell_ && cell_->editor; }
    int row() const { return is_open() ? cell_->row : -1; }
    int position() const; // of its column; -1
    bool begin(int row, int position, std::optional<Point> click = {});
    bool finish();                                    // a refused one gets the focus back
    bool was_refused() const { return was_refused_; } // the last one, and its cell has the value before
    void drop();
    void forget() { cell_.reset(); } // with the sheet's window
    void focus() const;
    void place() const; // over its cell
    void tell(int editor_notification);

    // The new row.
    bool has_new_row() const;
    bool begin_or_insert(int row, int position, std::optional<Point> click = {});
    bool insert_row(int row);
    bool finish_row(); // with its cell
    void escape();     // takes back the new row, or else the cell
    void forget_place_of_new_row() { new_row_ = -1; }

private:
    using Code = SheetRequest::Code;
    enum class Fate { kept, dropped };
    enum class OnVeto { stay, cancel };

    struct Cell {
        WindowRef editor;
        int row;
        SheetColumn column;
    };

    void open(int row, const SheetColumn& column, std::optional<Point> click_on_screen);
    bool end(Fate fate);
    bool commit_row(OnVeto on_veto);
    void cancel_row();
    int handle_message(Window& editor, EventMessage& event);
    bool take_key(int pressed); // whether it is not the editor's
    void go_to_next_cell(int row, int position, int step);
    void go_to_next_row(int row, int position, int step);

    Csheet& sheet_;
    std::optional<Cell> cell_;
    bool was_refused_ = false;
    int new_row_ = -1; // also once the window has counted its rows anew, which may have moved it
};

} // namespace grid
