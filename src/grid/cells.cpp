/*
 * Translates between what a cell holds and what the user reads: with a value list the cell holds
 * an index into `texts`, without one its own value is shown.
 */
#include "grid/cells.hpp"

#include "core/progress.hpp"
#include "core/text/collation.hpp"
#include "core/text/text.hpp"

#include <algorithm>

namespace grid {

std::string ValueList::text_of(const core::Cvar& cell) const
{
    if (empty())
        return cell.format();
    int index = index_of(cell);
    return index < 0 ? std::string{} : texts[index];
}

int ValueList::index_of(const core::Cvar& cell) const
{
    int count = std::ssize(texts);
    // Numbers outside the list wrap round: with 3 texts, 4 gives 1 and -1 gives 2. An empty list
    // would divide by zero, so callers test for it first.
    return has_nothing(cell) ? -1 : (cell.to_int() % count + count) % count;
}

bool ValueList::has_nothing(const core::Cvar& cell)
{
    return cell.to_text().empty();
}

std::optional<std::string> ValueList::value_of(std::string_view text) const
{
    if (empty())
        return std::string{text};
    auto is_it = [&](const std::string& each) { return core::same_in_any_case(each, text); };
    auto found = std::ranges::find_if(texts, is_it);
    // Of equal texts, the first gives its number.
    return found == texts.end() ? std::nullopt : std::optional{std::to_string(found - texts.begin())};
}

bool Cell::is_typed_number() const
{
    using enum core::Cvar::Type;
    return core::is_one_of(value.type(), short_integer, integer, single, real);
}

Cell Cells::cell(ViewRow row, const Column& column)
{
    return value(row, column, Purpose::showing).value_or(Cell{});
}

bool is_interrupted(int done, int total, int interval)
{
    // Step 0 reports too. The interval must not be 0.
    return done % interval == 0 && core::progress_printf("%d / %d", done, total) != 0;
}

} // namespace grid
