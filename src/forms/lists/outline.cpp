/*
 * Keeps the visible part of a tree in `shown` and has a list display it: expanding a row inserts
 * copies of its children after it, collapsing erases the deeper rows that follow. The list's
 * events enter through `handle_event`, which sends clicks to the toggling methods and cell
 * requests, by way of `give_cell`, to `draw_row`. A shown row keeps its index among the full rows,
 * so `fill` has to get the same rows in the same order when it expands one. Filling and toggling
 * tell the list its new count unless given `Refresh::nothing`; after `clear` or `remove_level`
 * that is left to the caller.
 */
#include "forms/lists/outline.hpp"

#include "core/progress.hpp"
#include "core/translation/translation.hpp"
#include "drawing/text_measures.hpp"
#include "forms/lists/list.hpp"

namespace forms {

namespace {

constexpr int indent = 16;
// Exclusive: a click counts up to 4 pixels to either side of the expander's centre.
constexpr int expander_reach = 5;
constexpr int rows_worth_progress = 100;

// The centre of the expander, from the left edge of the column: 10 for level 1, 26 for level 2.
int expander_x(int level)
{
    return level * indent - 6;
}

} // namespace

// A negative row appends to what is shown, so a fresh fill needs `clear` first. Any other inserts
// the direct children of that shown row; doing so for an expanded row would insert them twice,
// which `toggle_row` prevents by its check of `expanded`.
int TreeOutline::fill(std::span<const OutlineRow> rows, int row, Refresh refresh)
{
    auto copy_of = [&](std::size_t index, bool keeps_state) {
        OutlineRow copy = rows[index];
        copy.index = static_cast<int>(index);
        // A row whose children are left out must not count as expanded, or the next toggle would
        // collapse it instead of fetching them.
        copy.expanded = copy.expanded && keeps_state;
        return copy;
    };
    if (row < 0) {
        const int deepest = row == first_level ? 1 : row == two_levels ? 2 : INT32_MAX;
        for (std::size_t i = 0; i < rows.size(); ++i)
            if (!rows[i].hidden && rows[i].level <= deepest)
                shown.push_back(copy_of(i, rows[i].level < deepest));
    } else if (has_row(row)) {
        const int level = shown[row].level;
        std::vector<OutlineRow> children;
        // Skips deeper descendants and rows below level 1, and stops at the next row as shallow as
        // the parent. With levels 1, 2, 3, 2, 1 the first row gets the rows at 1 and 3.
        for (std::size_t i = shown[row].index + 1;
             i < rows.size() && (rows[i].level < 1 || rows[i].level > level); ++i)
            if (!rows[i].hidden && rows[i].level == level + 1)
                children.push_back(copy_of(i, false));
        shown[row].expanded = !children.empty();
        shown.insert(shown.begin() + row + 1, children.begin(), children.end());
    }
    if (refresh == Refresh::list)
        owner_.set_list_count(list_id, count(), std::max(row, 0), row >= 0 ? keep_view : 0);
    return 0;
}

// The remainder of a negative index is not positive, hence the added count: with 3 rows, -1 gives
// 2, the last. Without rows the answer is a static blank row, so the reference stays valid.
const OutlineRow& TreeOutline::row_at(int index) const
{
    static const OutlineRow none;
    return shown.empty() ? none : shown[(index % count() + count()) % count()];
}

int TreeOutline::max_level() const
{
    return shown.empty() ? 0 : std::ranges::max(shown, {}, &OutlineRow::level).level;
}

// Deeper rows move up by one: levels 1, 2, 3 without level 2 become 1, 2. Their `index` is
// unchanged.
int TreeOutline::remove_level(int level)
{
    std::erase_if(shown, [&](const OutlineRow& row) { return row.level == level; });
    for (OutlineRow& row : shown)
        row.level -= row.level > level;
    return 0;
}

std::string TreeOutline::row_icon(int row) const
{
    return has_row(row) ? "¡00BAR1" : "";
}

void TreeOutline::reset()
{
    clear();
    owner_.set_list_count(list_id, 0);
}

void OwningTreeOutline::reset()
{
    rows.clear();
    TreeOutline::reset();
}

// One past the last shown descendant, so `row + 1` when there is none.
int TreeOutline::subtree_end(int row) const
{
    int end = row + 1;
    while (end < count() && shown[end].level > shown[row].level)
        ++end;
    return end;
}

// A negative row stands for the list's selection. Expanding is left to `expand_row`, which also
// sets the row's `expanded` if it goes through `fill`.
int TreeOutline::toggle_row(int row, Refresh refresh)
{
    row = row < 0 ? owner_.get_list_selection(list_id) : row;
    if (!has_row(row) || !can_expand(row) || owner_.get_header_flat_state(list_id))
        return 0;
    if (!shown[row].expanded)
        return expand_row(row, refresh);
    shown[row].expanded = false;
    shown.erase(shown.begin() + row + 1, shown.begin() + subtree_end(row));
    return refresh == Refresh::list ? owner_.set_list_count(list_id, count(), row, keep_view) : 0;
}

// The rows from the first up to the last, which moves with what is inserted and removed.
void TreeOutline::toggle_rows(int first, int last, bool expand, int level_limit)
{
    std::optional<core::ProgressScope> progress;
    // The rows behind the range stay constant in number while the count changes. With 10 rows and
    // a range from 2 to 5 there are 5 behind; if row 2 gains 3 children, the loop runs up to 8.
    const int rows_behind = count() - last;
    for (int row = first; row < count() - rows_behind; ++row) {
        if (!progress && count() > rows_worth_progress)
            progress.emplace(core::translate(expand ? "Expandiendo" : "Contrayendo", "..."));
        if (progress && row % rows_worth_progress == 0)
            core::progress_printf("%s (%d)", core::translate("Procesando elementos"), count());
        // Inserted children are visited in their turn, so expansion works its way down: with a
        // limit of 3, rows of level 2 still open and those of level 3 do not. Collapsing ignores
        // the limit.
        if (shown[row].expanded != expand && (!expand || shown[row].level < level_limit))
            toggle_row(row, Refresh::nothing);
    }
    owner_.set_list_count(list_id, count(), first, keep_view);
}

void TreeOutline::expand_all(bool expand, int level_limit)
{
    toggle_rows(0, count(), expand, level_limit);
}

void TreeOutline::expand_subtree(int row, bool expand)
{
    if (has_row(row))
        toggle_rows(row, subtree_end(row), expand, INT32_MAX);
}

int TreeOutline::handle_event(EventMessage& event)
{
    if (event.id != list_id)
        return -1;
    if (event.message == message::horizontal_scroll) {
        offset = event.lparam;
        return handled;
    }
    if (event.message == message::left_up || event.message == message::left_double_click)
        return click(event);
    if (auto* request = event.record<CellRequest>(); request && event.is_command(notification::cell_request))
        return give_cell(*request);
    if (auto* report = event.record<CellReport>(); report && event.is_command(notification::cell_report))
        return cell_edited(*report);
    return pass_on;
}

int TreeOutline::click(const EventMessage& event)
{
    if (!has_row(event.row) || !can_expand(event.row))
        return pass_on;
    const int level = shown[event.row].level;
    const bool expanded = shown[event.row].expanded;
    const int left = column != 0 ? owner_.get_header_column_left(list_id, column + 1) : 0;
    // The list's scrolling is added back before comparing. For level 2 in an unscrolled column at
    // 0 the centre is 26, so x from 22 to 30 hits.
    if (std::abs(event.point.x + offset - left - expander_x(level)) >= expander_reach)
        return pass_on;
    // Toggling is done when the button is released; the double click itself is only used up.
    if (event.message == message::left_double_click)
        return handled;
    if (control_held()) {
        // Goes from the bottom up, because toggling a row moves only the rows below it and leaves
        // the numbers of those still to come. Escape is looked at on every tenth row.
        for (int row = count() - 1; row >= 0 && (row % 10 != 0 || !this_desktop().escape_pressed()); --row)
            if (shown[row].level == level && shown[row].expanded == expanded)
                toggle_row(row);
    } else if (shift_held()) {
        expand_subtree(event.row, !expanded);
    } else {
        toggle_row(event.row);
    }
    return pass_on;
}

// Whether another row of a level follows before a shallower one.
bool TreeOutline::continues_below(int row, int level) const
{
    auto next = std::find_if(shown.begin() + row + 1, shown.end(),
                             [&](const OutlineRow& later) { return later.level <= level; });
    return next != shown.end() && next->level == level;
}

int TreeOutline::draw_row(CellRequest& request)
{
    if (!has_row(request.row) || request.field != list_id + column + 1)
        return pass_on;
    // A copy, which stays intact even if an overridden `row_icon` or `draw_extra` changes `shown`.
    const OutlineRow row = shown[request.row];
    if (!request.context) {
        request.value = row.text;
        return handled;
    }
    Cdibdc& context = *request.context;
    const Rect cell = request.cell;
    const int level = owner_.get_header_flat_state(list_id) ? 0 : row.level;
    const int x = cell.left - offset + expander_x(level), y = cell.top + cell.height() / 2;
    context.pen.alta(canvas::PenStyle::dot, 1, canvas::black, 1);
    // One guide for each ancestor level that has a later row. At level 3 they stand 32 and 16
    // pixels left of x, right under the expanders of levels 1 and 2.
    for (int above = 1; above < level && indent * above < cell.width() + offset; ++above)
        if (const int guide = x - (level - above) * indent; continues_below(request.row, above))
            context.line(guide, cell.top, guide, cell.bottom);
    if (level > 0) {
        // The row's own line runs on to the next sibling, or ends halfway down to form a corner at
        // the last one.
        context.line(x, cell.top, x, continues_below(request.row, level) ? cell.bottom : y);
        context.line(x, y, x + 12, y);
        if (can_expand(request.row))
            context.draw_icon(row.expanded ? "¡11EXPLORER" : "¡01EXPLORER", x - 8, y - 8);
    }
    const std::string icons = row_icon(request.row);
    const std::size_t second = icons.find('\1');
    context.draw_icon(icons.substr(0, second), x + 10, y - 7);
    if (second != icons.npos)
        context.draw_icon(icons.substr(second + 1), x + 28, y - 7);

    const int extra = draw_extra(request, x);
    if (extra < 0)
        return handled;
    // A second icon takes 18 pixels more, the distance between the two icons.
    const int text_x = x + 32 + extra + (second != icons.npos ? 18 : 0);
    if (draws_texts) {
        context.text_colour = request.selected ? system_colour::highlight_text : request.text_colour;
        context.text(text_x, cell.top, row.text);
    } else {
        // The list draws the text itself, from the left edge handed back here.
        request.value = row.text;
        request.cell.left = text_x;
    }
    request.min_width = text_x + text_block_size(context, row.text).width;
    return handled;
}

} // namespace forms
