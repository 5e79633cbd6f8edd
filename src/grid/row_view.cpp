#include "grid/row_view.hpp"

#include <algorithm>
#include <numeric>

namespace grid {

RowView::RowView(int source_rows)
    : source_rows_(std::max(source_rows, 0))
{
}

std::optional<SourceRow> RowView::source(ViewRow row) const
{
    if (!row.is_among(rows()))
        return {};
    int source = index_ ? (*index_)[row.value] : row.value;
    if (struck_.empty())
        return SourceRow{source};
    if (struck_[source])
        return {};
    return SourceRow{source - struck_before(source)};
}

std::optional<ViewRow> RowView::view(SourceRow row) const
{
    if (!index_ && struck_.empty())
        return row.is_among(source_rows_) ? std::optional{ViewRow{row.value}} : std::nullopt;
    for (ViewRow candidate; candidate.value < rows(); ++candidate) {
        if (source(candidate) == row)
            return candidate;
    }
    return {};
}

void RowView::arrange(std::span<const ViewRow> rows)
{
    std::vector<int> index;
    index.reserve(rows.size());
    for (ViewRow row : rows) {
        if (std::optional<SourceRow> found = source(row))
            index.push_back(found->value);
    }
    close_gaps();
    index_ = std::move(index);
}

void RowView::reverse()
{
    if (!index_) {
        index_.emplace(source_rows_);
        std::iota(index_->begin(), index_->end(), 0);
    }
    std::ranges::reverse(*index_);
}

void RowView::restore_source_order()
{
    if (rows() == source_rows_)
        index_.reset();
    else
        std::ranges::sort(*index_);
}

void RowView::add_row()
{
    close_gaps();
    if (index_)
        index_->push_back(source_rows_);
    ++source_rows_;
}

void RowView::resize(int source_rows)
{
    close_gaps();
    source_rows_ = std::max(source_rows, 0);
    if (index_)
        std::erase_if(*index_, [this](int source) { return source >= source_rows_; });
}

void RowView::strike_out(ViewRow row)
{
    if (!source(row))
        return;
    struck_.resize(source_rows_);
    struck_sums_.resize(source_rows_);
    int source = index_ ? (*index_)[row.value] : row.value;
    struck_[source] = true;
    for (int node = source; node < source_rows_; node |= node + 1)
        ++struck_sums_[node];
}

void RowView::close_gaps()
{
    if (struck_.empty())
        return;
    std::vector<int> renumbered(source_rows_);
    int kept = 0;
    for (int source = 0; source < source_rows_; ++source)
        renumbered[source] = struck_[source] ? -1 : kept++;
    if (index_) {
        for (int& source : *index_)
            source = renumbered[source];
        std::erase(*index_, -1);
    }
    source_rows_ = kept;
    struck_.clear();
    struck_sums_.clear();
}

int RowView::struck_before(int source) const
{
    int count = 0;
    for (int end = source; end > 0; end &= end - 1)
        count += struck_sums_[end - 1];
    return count;
}

} // namespace grid
