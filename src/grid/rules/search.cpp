#include "grid/rules/search.hpp"

#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "grid/rules/text_kind.hpp"

#include <algorithm>
#include <functional>

namespace grid {

namespace {

// So many rows from one on, round the ends of the list.
struct Walk {
    ViewRow first;
    int step;
    int count;
};

std::optional<ViewRow> find_row(Cells& cells, const Column& column, Walk walk,
                                const std::function<bool(const std::string&)>& matches)
{
    long long rows = cells.rows();
    for (long long done = 0; done < std::min<long long>(walk.count, rows); ++done) {
        ViewRow row{static_cast<int>(((walk.first.value + done * walk.step) % rows + rows) % rows)};
        if (std::string text = cells.shown_text(row, column);
            !text.empty() && matches(text) && cells.has(row))
            return row;
    }
    return {};
}

Walk walk_over(SearchRange range, ViewRow current, int rows)
{
    if (range == SearchRange::below)
        return {current + 1, 1, rows - current.value - 1};
    if (range == SearchRange::above)
        return {current - 1, -1, current.value};
    return {ViewRow{0}, 1, rows};
}

} // namespace

std::optional<ViewRow> find_text(Cells& cells, const Column& column, std::string_view text, SearchRange range,
                                 ViewRow current, Numbers numbers)
{
    std::string sought = folded(text);
    auto holds_it = [&](const std::string& cell) { return folded(cell).find(sought) != std::string::npos; };
    Walk walk = walk_over(range, current, cells.rows());
    if (std::optional<ViewRow> row = find_row(cells, column, walk, holds_it))
        return row;
    if (numbers == Numbers::as_typed || text.empty() || core::str_find_non_numeric(text) != text.npos)
        return {};
    sought = core::double_to_text_grouped(core::text_to_double(text));
    return find_row(cells, column, walk, holds_it);
}

std::optional<ViewRow> find_beginning(Cells& cells, const Column& column, std::string_view text, ViewRow from)
{
    std::string sought = folded(text);
    return find_row(cells, column, {from, 1, cells.rows()},
                    [&](const std::string& cell) { return folded(cell).starts_with(sought); });
}

std::optional<ViewRow> find_first_letter(Cells& cells, const SortColumn& sorted, char letter, ViewRow current)
{
    int step = sorted.direction == Direction::ascending ? 1 : -1;
    Walk walk = cells.has(current) ? Walk{current + step, step, cells.rows() - 1}
                                   : Walk{ViewRow{std::min(step, 0)}, step, cells.rows()};
    return find_row(cells, sorted.column, walk,
                    [&](const std::string& cell) { return cell.front() == letter; });
}

} // namespace grid
