#include "grid/sheet/column_set.hpp"

#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text_printf.hpp"
#include "core/text/tokens.hpp"
#include "grid/definition_text.hpp"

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

void SheetColumnSet::define(std::string_view line, int sheet_id, int character_width)
{
    constexpr int padding = 8;
    all.clear();
    while (std::optional<std::string_view> parts = core::str_token_quoted(line, 0)) {
        int key = std::ssize(all);
        SheetColumn column{key, sheet_id + 1 + key, next_part(*parts)};
        int characters = std::clamp(core::text_to_int(next_part(*parts)), -widest, widest);
        column.width = std::min(std::abs(characters) * character_width + padding, widest);
        column.kind = kind_of_type(core::text_to_int(next_part(*parts)));
        column.editable = characters > 0 && column.kind != SheetColumn::Kind::image;
        std::string visible = next_part(*parts);
        column.visible = visible.empty() || core::text_to_int(visible) != 0;
        all.push_back(std::move(column));
    }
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

std::string SheetColumnSet::settings_text() const
{
    std::string text;
    for (const SheetColumn& column : all)
        text += core::text_printf("%d,%d,%d,%d ", column.key, column.x, column.width, column.visible ? 1 : 0);
    return text;
}

void SheetColumnSet::apply_settings_text(std::string_view text)
{
    int position = 0;
    while (std::optional<std::string_view> token = core::str_token(text, 0)) {
        std::vector<int> parts = core::split_to_ints(*token);
        int found = parts.empty() ? -1 : find_key(parts[0]);
        if (found < position) // unknown, or named twice
            continue;
        move_column(found, position);
        SheetColumn& column = all[position++];
        column.width = parts.size() > 2 ? std::clamp(parts[2], 0, widest) : 0;
        column.visible = parts.size() < 4 || parts[3] != 0;
    }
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

} // namespace grid
