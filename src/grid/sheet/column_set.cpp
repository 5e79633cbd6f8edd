#include "grid/sheet/column_set.hpp"

#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text_printf.hpp"
#include "core/text/tokens.hpp"
#include "grid/definition_text.hpp"
#include "grid/sheet/sheet.hpp"

#include <algorithm>

namespace grid {

namespace {

constexpr int widest = 30'000;

SheetColumn::Kind kind_of_type(int type)
{
    using enum SheetColumn::Kind;
    return type == 1 ? check : type == 2 ? image : type == 4 ? number : text;
}

} // namespace

SheetColumnSet::SheetColumnSet(Csheet& sheet, std::string_view line)
    : sheet_(sheet)
{
    constexpr int padding = 8;
    while (std::optional<std::string_view> parts = core::str_token_quoted(line, 0)) {
        int key = std::ssize(all);
        SheetColumn column{key, sheet.id + 1 + key, next_part(*parts)};
        column.sort_text = column.caption;
        int characters = std::clamp(core::text_to_int(next_part(*parts)), -widest, widest);
        column.width = std::min(std::abs(characters) * sheet.font().average_width() + padding, widest);
        column.kind = kind_of_type(core::text_to_int(next_part(*parts)));
        column.editable = characters > 0 && column.kind != SheetColumn::Kind::image;
        std::string visible = next_part(*parts);
        column.visible = visible.empty() || core::text_to_int(visible) != 0;
        add_column(std::move(column));
    }
}

void SheetColumnSet::add_column(SheetColumn column)
{
    column.visible &= column.available;
    all.push_back(std::move(column));
}

void SheetColumnSet::refresh()
{
    sheet_.window().send(sheet_message::columns_changed);
}

int SheetColumnSet::find_key(int key) const
{
    auto found = std::ranges::find(all, key, &SheetColumn::key);
    return found == all.end() ? -1 : found - all.begin();
}

void SheetColumnSet::move_column(int from, int to)
{
    if (!has(from))
        return;
    SheetColumn moved = std::move(all[from]);
    all.erase(all.begin() + from);
    all.insert(has(to) ? all.begin() + to : all.end(), std::move(moved));
}

void SheetColumnSet::set_caption_by_key(int key, std::string_view caption)
{
    if (int position = find_key(key); position >= 0) {
        all[position].caption = caption;
        refresh();
    }
}

void SheetColumnSet::set_visible_by_key(int key, bool visible)
{
    int position = find_key(key);
    if (position < 0 || !all[position].available || all[position].visible == visible)
        return;
    all[position].visible = visible;
    refresh();
}

bool SheetColumnSet::can_hide(const SheetColumn& column) const
{
    return visible_offset(std::ssize(all)) != column.width;
}

int SheetColumnSet::next_visible(int position) const
{
    for (int next = position + 1; has(next); ++next) {
        if (all[next].visible)
            return next;
    }
    return position;
}

int SheetColumnSet::previous_visible(int position) const
{
    for (int previous = position - 1; has(previous); --previous) {
        if (all[previous].visible)
            return previous;
    }
    return position;
}

int SheetColumnSet::visible_offset(int position) const
{
    int offset = 0;
    for (int before = 0; before < position && has(before); ++before)
        offset += all[before].visible ? all[before].width : 0;
    return offset;
}

// Rounded up, so that the end of the scroll bar brings the last column into view.
int SheetColumnSet::column_at_offset(int offset) const
{
    int position = first_visible();
    while (visible_offset(position) < offset && next_visible(position) != position)
        position = next_visible(position);
    return position;
}

int SheetColumnSet::next_editable(int position, int step) const
{
    for (position += step; has(position); position += step) {
        if (all[position].visible && all[position].editable)
            return position;
    }
    return -1;
}

void SheetColumnSet::set_sort_mark(int key, SheetDirection direction)
{
    sorted_key_ = direction == SheetDirection::none ? -1 : key;
    sorted_direction_ = direction;
    sheet_.invalidate();
}

std::string SheetColumnSet::settings_text() const
{
    std::string text;
    for (const SheetColumn& column : all)
        text += core::text_printf("%d,%d,%d,%d ", column.key, column.x, column.width, column.visible ? 1 : 0);
    return text;
}

void SheetColumnSet::apply_settings_text(std::string_view text)
{
    std::vector<SheetColumn> before = all;
    int position = 0;
    while (std::optional<std::string_view> token = core::str_token(text, 0)) {
        std::vector<int> parts = core::split_to_ints(*token);
        int found = parts.empty() || !token->starts_with(std::to_string(parts[0])) ? -1 : find_key(parts[0]);
        if (found < position) // unknown, or named twice
            continue;
        move_column(found, position);
        SheetColumn& column = all[position++];
        column.width = parts.size() > 2 ? std::clamp(parts[2], 0, widest) : 0;
        column.visible = column.available && (parts.size() < 4 || parts[3] != 0);
    }
    if (visible_offset(column_count()) == 0) // nothing would be left to see
        all = std::move(before);
}

int SheetColumnSet::column_offset(int column, int kind)
{
    if (!has(column - 1))
        return 0;
    return kind == 0 ? all[column - 1].width : all[column - 1].right();
}

std::vector<int> SheetColumnSet::column_geometry(int kind)
{
    constexpr int right_edges = 2;
    std::vector<int> numbers;
    for (const SheetColumn& column : all)
        numbers.push_back(kind == right_edges ? column.right() : column.width);
    return numbers;
}

void SheetColumnSet::set_sort_column(int signed_column)
{
    using enum SheetDirection;
    sheet_.sort_by(std::max(std::abs(signed_column) - 1, 0), signed_column == 0  ? none
                                                             : signed_column > 0 ? ascending
                                                                                 : descending);
}

int SheetColumnSet::sort_column() const
{
    if (sheet_.sort_direction() == SheetDirection::none)
        return 0;
    return sorted_direction_ == SheetDirection::descending ? -(sorted_key_ + 1) : sorted_key_ + 1;
}

std::optional<std::string> SheetColumnSet::caption_at(int column) const
{
    return has(column - 1) ? std::optional{all[column - 1].caption} : std::nullopt;
}

void SheetColumnSet::set_width(int column, int width)
{
    if (!has(column - 1))
        return;
    all[column - 1].width = std::clamp(width, 0, widest);
    refresh();
}

int SheetColumnSet::set_visible(int column, bool visible)
{
    set_visible_by_key(column - 1, visible);
    return has(column - 1) ? 0 : 1;
}

} // namespace grid
