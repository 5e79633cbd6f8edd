#include "grid/rules/shortcuts.hpp"

#include "core/dates/date.hpp"
#include "core/dates/date_text.hpp"
#include "core/text/number_separators.hpp"
#include "core/text/text.hpp"

namespace grid {

namespace {

std::string successor(std::string_view text)
{
    if (core::date_text_is_valid(text))
        return core::date_to_text(core::date_add(core::date_parse(text), 1));
    return core::str_increment_number(text);
}

} // namespace

std::string expand_shortcut(Cells& cells, ViewRow row, const Column& column, std::string_view entry,
                            CountingOn counting)
{
    if (row.value > 0 && entry.size() == 1 && entry.front() == core::number_separators.decimal)
        return std::string{before_icon(cells.text(row - 1, column))};
    if (row.value > 0 && entry == "+" && counting == CountingOn::from_text_above)
        return core::str_increment_number(before_icon(cells.text(row - 1, column)));
    for (ViewRow above = row - 1; entry == "+" && above.value >= 0; above = above - 1) {
        if (std::string text{before_icon(cells.text(above, column))}; !text.empty())
            return successor(text);
    }
    return std::string{entry};
}

} // namespace grid
