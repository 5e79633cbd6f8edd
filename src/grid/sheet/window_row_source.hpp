#pragma once

#include "grid/sheet/row_source.hpp"

namespace grid {

// The source of a layout line. It answers the sheet by asking the window as a grid does, so that a form only
// needs to know `CellRequest` and `CellReport`.
class WindowRowSource : public SheetRowSource {
public:
    WindowRowSource(Csheet& sheet, std::string_view columns_line);

    bool handle_request(SheetRequest& request) override;
    bool handle_request_all(SheetRequest& request) override { return handle_request(request); }
    std::shared_ptr<Window> create_editor(const SheetColumn&) override { return nullptr; }
    bool appends_at_end() override { return false; }
    bool insert_pending() override { return insert_pending_; }

    void save_view_state() override;
    void restore_view_state() override;
    void forget_view_state() override { state_.columns.reset(); }
    SheetViewState& view_state() override { return state_; }

    void activate(int tab) override;
    int source_count() override { return 1; }
    SheetRowSource& shown_source() override { return *this; }
    SheetColumnSet& columns(int) override { return *columns_; }
    SheetViewState& view_state_of(int) override { return state_; }

    int current_row() override { return current_row_; }
    void set_current_row(int row) override { current_row_ = row; }
    void move(Move move) override;

    core::Cvar cell_value(int control_id, int row) override;
    void find_text(int position) override;
    void compute_statistics() override;

private:
    bool answer(SheetRequest& request);
    SheetColumn column_of(const SheetRequest& request) const;
    void fill_cell(SheetRequest& request);
    bool sort(const SheetRequest& request);
    void begin_edit(const SheetRequest& request);
    void end_edit(SheetRequest& request);

    Csheet& sheet_;
    std::shared_ptr<SheetColumnSet> columns_;
    SheetViewState state_;
    int current_row_ = -1;
    std::optional<std::string> entry_before_; // as the cell that is edited was shown
    bool insert_pending_ = false;
};

} // namespace grid
