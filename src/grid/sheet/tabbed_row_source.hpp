#pragma once

#include "grid/sheet/row_source.hpp"

namespace grid {

// A source for each tab of a sheet; that of the current tab does the work. The tabs beyond the last source
// share that one.
class TabbedRowSource : public SheetRowSource {
public:
    explicit TabbedRowSource(std::shared_ptr<SheetRowSource> first) { add(std::move(first)); }
    void add(std::shared_ptr<SheetRowSource> source) { sources_.push_back(std::move(source)); }

    bool handle_request(SheetRequest& request) override { return shown_source().handle_request(request); }
    bool handle_request_all(SheetRequest& request) override;
    std::shared_ptr<Window> create_editor(const SheetColumn& column) override;
    bool appends_at_end() override { return shown_source().appends_at_end(); }
    bool insert_pending() override { return shown_source().insert_pending(); }

    void save_view_state() override { shown_source().save_view_state(); }
    void restore_view_state() override { shown_source().restore_view_state(); }
    void forget_view_state() override;
    SheetViewState& view_state() override { return shown_source().view_state(); }

    void activate(int tab) override;
    int source_count() override { return std::ssize(sources_); }
    SheetRowSource& shown_source() override { return source_of(tab_); }
    SheetColumnSet& columns(int tab) override { return source_of(tab).columns(0); }
    SheetViewState& view_state_of(int tab) override { return source_of(tab).view_state(); }

    int current_row() override { return shown_source().current_row(); }
    void set_current_row(int row) override { shown_source().set_current_row(row); }
    void move(Move move) override { shown_source().move(move); }

    core::Cvar cell_value(int, int) override { return {}; } // only its sources have cells
    void find_text(int position) override { shown_source().find_text(position); }
    void compute_statistics() override { shown_source().compute_statistics(); }

private:
    SheetRowSource& source_of(int tab);

    std::vector<std::shared_ptr<SheetRowSource>> sources_;
    int tab_ = 0;
};

} // namespace grid
