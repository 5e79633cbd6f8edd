#pragma once

#include "grid/numbering.hpp"

#include <optional>
#include <span>
#include <vector>

namespace grid {

// Which of the window's rows a list shows, and in which order: all as they come, or those of an index,
// which may be empty.
class RowView {
public:
    explicit RowView(int source_rows = 0);

    int rows() const { return index_ ? static_cast<int>(index_->size()) : source_rows_; }
    int source_rows() const { return source_rows_; }
    bool has_index() const { return index_.has_value(); }
    std::optional<SourceRow> source(ViewRow row) const;
    std::optional<ViewRow> view(SourceRow row) const;

    // Shows only these of its rows, in this order.
    void arrange(std::span<const ViewRow> rows);
    void reverse();
    void restore_source_order(); // hidden rows stay hidden

    // What the window did to its rows. With an index they come only at the end.
    void add_row();
    void resize(int source_rows); // new rows stay outside an index

    // Deleting many rows takes one pass: a row that is struck out has no source any more, and the others
    // have their new ones at once, but all keep their places in the view until the gaps are closed.
    void strike_out(ViewRow row);
    void close_gaps();

private:
    int struck_before(int source) const;

    int source_rows_;
    std::optional<std::vector<int>> index_;
    std::vector<bool> struck_;     // by source row as it was; empty without gaps
    std::vector<int> struck_sums_; // a binary indexed tree over them
};

} // namespace grid
