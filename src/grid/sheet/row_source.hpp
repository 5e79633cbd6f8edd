#pragma once

#include "core/variable.hpp"
#include "grid/sheet/column_set.hpp"
#include "grid/sort_order.hpp"

namespace grid {

// How a sheet showed the rows of a source when it left them.
struct SheetViewState {
    std::shared_ptr<SheetColumnSet> columns = {}; // null until it is saved
    int rows = 0;
    int first_row = 0;
    int current_row = 0;
    SortOrder order = {};

    bool is_saved() const { return columns != nullptr; }
};

// Where a sheet takes its columns and rows from. It hears every request before the window does.
class SheetRowSource {
public:
    enum class Move { first = 1, last, next, previous };

    virtual ~SheetRowSource() = default;

    virtual bool handle_request(SheetRequest& request) = 0; // whether the window need not hear it
    virtual bool handle_request_all(SheetRequest& request) = 0;
    // A child of the sheet's window in place of the usual editor, or null.
    virtual std::shared_ptr<Window> create_editor(const SheetColumn& column) = 0;
    virtual bool appends_at_end() = 0; // else new rows go before the current one
    virtual bool insert_pending() = 0; // between an insertion and its commit or cancelling

    virtual void save_view_state() = 0;
    virtual void restore_view_state() = 0; // without one, the sheet binds its columns afresh
    virtual void forget_view_state() = 0;
    virtual SheetViewState& view_state() = 0;

    virtual void activate(int tab) = 0;
    virtual int source_count() = 0;
    virtual SheetRowSource& shown_source() = 0;
    virtual SheetColumnSet& columns(int tab) = 0;
    virtual SheetViewState& view_state_of(int tab) = 0;

    virtual int current_row() = 0; // its own, not the sheet's; -1
    virtual void set_current_row(int row) = 0;
    virtual void move(Move move) = 0;

    virtual core::Cvar cell_value(int control_id, int row) = 0;
    virtual void find_text(int position) = 0;
    virtual void compute_statistics() = 0;
};

} // namespace grid
