/*
 * Keeps the columns as defined together with the order in which they are shown, and turns their
 * widths into edges. order_ holds at each position the index of a column, so moving a heading
 * never touches the columns themselves. Widths are what is set and stored; spans follow from them
 * in arrange and are out of date until it runs. Without scrolling, widths are mere proportions
 * that are scaled to the room, and with it they are pixels. Drawing and hit tests build on placed
 * and visible, which correct the spans for fixed headings.
 */
#include "grid/header/headings.hpp"

#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/text/tokens.hpp"
#include "grid/cells.hpp"
#include "grid/definition_text.hpp"

#include <algorithm>
#include <numeric>

namespace grid {

namespace {

constexpr int farthest_edge = 500'000'000; // differences of edges stay within an int
constexpr int narrow = 3;                  // pixels: too few to be seen or clicked

// The parts are taken off the definition one after another, so these statements must keep the
// order of the text: caption with icon, width, fields, link.
HeaderColumn read_heading(std::string_view definition)
{
    HeaderColumn column;
    column.set_caption_and_icon(next_part(definition));

    std::string width = next_part(definition);
    // The marks are removed from the text first, so that only the number is left to be read.
    column.initially_hidden = take_mark(width, hidden_mark);
    column.expandable = take_mark(width, ">");
    column.weight = std::clamp(core::text_to_int_plain(width), 0, Headings::widest);

    std::string range = next_part(definition);
    std::size_t dash = range.find('-');
    column.first_field = core::text_to_int_plain(range.substr(0, dash));
    // "3-5" gives the fields 3 to 5; "3" alone leaves the last field at 0, which group_of and
    // align_to treat as an empty range.
    column.last_field = dash == range.npos ? 0 : std::max(core::text_to_int_plain(range.substr(dash + 1)), 0);
    column.link = core::text_to_int_plain(next_part(definition)) != 0;
    return column;
}

} // namespace

void HeaderColumn::set_caption_and_icon(std::string_view text)
{
    caption = before_icon(text);
    // The icon starts one character after the caption, past the separator. Without an icon the
    // start is held at the end of the text, which gives an empty one.
    icon = text.substr(std::min(caption.size() + 1, text.size()));
}

std::vector<HeaderColumn> Headings::read(std::string_view text)
{
    std::vector<HeaderColumn> columns;
    while (auto definition = core::str_token_quoted_trim(text, 0))
        columns.push_back(read_heading(*definition));
    return columns;
}

void Headings::define(std::vector<HeaderColumn> columns)
{
    columns_ = std::move(columns);
    origin_ = 0;
    restore_order();
}

std::vector<Position> Headings::positions() const
{
    std::vector<Position> all;
    for (Position position; has(position); ++position)
        all.push_back(position);
    return all;
}

// A position out of range gives a shared default heading, so reading needs no check. To change a
// heading use find, which gives null in that case.
const HeaderColumn& Headings::operator[](Position position) const
{
    static const HeaderColumn none;
    return has(position) ? columns_[order_[position.value]] : none;
}

HeaderColumn* Headings::find(Position position)
{
    return has(position) ? &columns_[order_[position.value]] : nullptr;
}

// The reverse of order_, found by searching; -1 for an index that is not there.
Position Headings::position_of(int index) const
{
    auto found = std::ranges::find(order_, index);
    return Position{found == order_.end() ? -1 : static_cast<int>(found - order_.begin())};
}

// The number at each position is replaced by its rank, which is the index of the column shown
// there: 30, 10, 20 gives 2, 0, 1. Gaps and duplicates therefore still yield each column once,
// equal numbers in defined order. There must be at least as many numbers as columns.
void Headings::order_by_rank(const std::vector<int>& numbers)
{
    restore_order();
    std::vector<int> ascending = order_;
    std::ranges::stable_sort(ascending, {}, [&](int position) { return numbers[position]; });
    for (int rank = 0; int position : ascending)
        order_[position] = rank++;
}

void Headings::restore_order()
{
    order_.resize(columns_.size());
    std::iota(order_.begin(), order_.end(), 0);
}

bool Headings::is_in_defined_order() const
{
    return std::ranges::is_sorted(order_);
}

void Headings::move(Position from, Position before)
{
    if (!has(from))
        return;
    // Taking the heading out shifts those behind it by one. Of 0 1 2 3 4, moving 1 before 4
    // inserts it at 3 and gives 0 2 3 1 4; a target past the end puts it last.
    Position to{std::clamp(before.value - (before > from ? 1 : 0), 0, count() - 1)};
    int index = order_[from.value];
    order_.erase(order_.begin() + from.value);
    order_.insert(order_.begin() + to.value, index);
}

void Headings::set_width(Position position, std::int64_t width)
{
    if (HeaderColumn* column = find(position))
        column->width = static_cast<int>(std::clamp<std::int64_t>(width, 0, widest));
}

void Headings::set_weighted_width(Position position, int unit)
{
    set_width(position, std::int64_t{(*this)[position].weight} * unit);
}

void Headings::resize(Position position, int pixels)
{
    constexpr int beyond_any_room = 9999;
    // The formula below counts in pixels, so the widths must first equal what is shown and add up
    // to the room.
    take_widths_from_edges();
    std::int64_t before = (*this)[position].width;
    if (pixels < 0)
        set_width(position, 0);
    else if (scrolls)
        set_width(position, pixels);
    else if (pixels >= room)
        set_width(position, before + beyond_any_room);
    else // the others shrink with it when all are scaled to the room again
        set_width(position, before + room * (pixels - before) / (room - pixels));
}

void Headings::show(Position position)
{
    if ((*this)[position].is_shown() || room <= 0)
        return;
    std::int64_t weights = 0;
    for (const HeaderColumn& column : columns_)
        weights += column.is_shown() ? column.weight : 0;
    // Its width relates to the total as its weight does to the weights shown: with a total of 300,
    // weights of 30 and its own of 10 it gets 100. Without weights it gets as much as all the
    // others together.
    set_width(position, weights == 0 ? total_width() : total_width() * (*this)[position].weight / weights);
}

void Headings::share_room(int unit)
{
    for (Position position : positions()) {
        if ((*this)[position].is_shown())
            set_weighted_width(position, unit);
    }
    // With scrolling off, arrange scales the weighted widths to fill the room; the edges are then
    // taken over as pixel widths.
    bool scrolled = std::exchange(scrolls, false);
    arrange(0);
    scrolls = scrolled;
    take_widths_from_edges();
}

void Headings::arrange(int origin)
{
    if (columns_.empty() || room <= 0)
        return;
    // At least one heading must have a width, or there would be nothing to scale and nothing to
    // click.
    if (total_width() == 0)
        set_width(Position{0}, 1);
    if (awaits_fitting() && room_is_final)
        fit();
    origin_ = scrolls ? std::clamp(origin, -farthest_edge, 0) : 0;
    std::int64_t total = std::max<std::int64_t>(total_width(), 1);
    // Where nothing wider is left there would be no heading to click, and so no way to show the others again.
    bool is_scaled = !scrolls || total <= narrow || (awaits_fitting() && total <= room);
    std::int64_t sum = 0;
    for (int edge = origin_; int index : order_) {
        sum += columns_[index].width;
        // The running sum is scaled, not each width, so rounding does not add up and the last edge
        // meets the room. Three widths of 1 in a room of 100 end at 33, 66 and 100.
        std::int64_t right = is_scaled ? room * sum / total : std::min<std::int64_t>(sum, farthest_edge);
        columns_[index].span = {edge, origin_ + static_cast<int>(right)};
        edge = columns_[index].span.right;
    }
}

// Widths that leave room to spare are stretched: 50 of a total of 200 becomes 75 in a room of 300.
// Wider ones stay as they are, and this marks the fitting as done. The total must not be 0, which
// arrange sees to before the call.
void Headings::fit()
{
    std::int64_t total = total_width();
    bool fits = total <= room;
    for (HeaderColumn& column : columns_)
        column.width = fits ? static_cast<int>(std::int64_t{room} * column.width / total) : column.width;
    fitting = {.done = fitting.done || fitting.requested || !fits};
}

void Headings::hide_narrow_ones()
{
    auto is_narrow = [](const HeaderColumn& column) {
        return column.is_shown() && column.span.width() <= narrow;
    };
    // Each round hides at least one; the last one that is left stays, however narrow.
    for (int round = 0; room > 0 && round < count() && std::ranges::any_of(columns_, is_narrow); ++round) {
        for (HeaderColumn& column : columns_)
            column.width = is_narrow(column) ? 0 : column.width;
        // Hiding some gives the others more room, and the test reads spans, so they are computed
        // again each round. If a round hides all, arrange gives the first heading a width again.
        arrange();
    }
}

// Fields 2 to 4 span from the left edge of position 1 to the right edge of position 3 in the
// grouped headings, with their scrolling included. An empty range gets no width. The width is set
// too, so that it agrees with the span.
void Headings::align_to(const Headings& grouped)
{
    origin_ = grouped.origin_;
    for (HeaderColumn& column : columns_) {
        Position first{column.first_field - 1};
        Position last{std::min(column.last_field, grouped.count()) - 1};
        int left = grouped[first].span.left;
        column.span = {left, last >= first ? grouped[last].span.right : left};
        column.width = std::min(column.span.width(), widest);
    }
}

int Headings::fixed_width() const
{
    return fixed == 0 || columns_.empty() ? 0 : placed(Position{std::min(fixed, count()) - 1}).right;
}

Span Headings::placed(Position position) const
{
    // Takes the scrolling out again for fixed headings: with an origin of -50, a span from -50 to
    // 30 becomes 0 to 80.
    Span span = (*this)[position].span;
    return is_fixed(position) && has(position) ? Span{span.left - origin_, span.right - origin_} : span;
}

Span Headings::visible(Position position) const
{
    Span span = placed(position);
    if (fixed == 0 || is_fixed(position))
        return span;
    // What has scrolled behind the fixed headings is cut off: where they end at 80, 60 to 130
    // becomes 80 to 130, and 20 to 60 is left with no width.
    return {std::max(span.left, fixed_width()), std::max(span.right, fixed_width())};
}

std::optional<Position> Headings::position_at(int x) const
{
    // Both edges count as inside, so on a shared edge the later heading is found, as the search
    // runs from the end.
    for (Position position{count() - 1}; has(position); position = position - 1) {
        if (Span span = visible(position); span.width() > 0 && x >= span.left && x <= span.right)
            return position;
    }
    return {};
}

std::optional<HeadingHit> Headings::hit_test(int x) const
{
    constexpr int reach_of_a_border = 4;
    std::optional<Position> previous;
    for (Position position; x >= 0 && x <= room && has(position); ++position) {
        Span span = visible(position);
        if (!(*this)[position].is_shown())
            continue;
        if (x < span.right) {
            // A border can be caught from both sides and belongs to the heading on its left. For
            // one from 100 to 200, x from 197 to 199 is its own border, and 100 to 103 is that of
            // the one before it, if there is one.
            if (span.right - x < reach_of_a_border)
                return HeadingHit{position, true};
            if (previous && std::abs(span.left - x) < reach_of_a_border)
                return HeadingHit{*previous, true};
            return HeadingHit{position};
        }
        // A heading wholly behind the fixed ones has no border to catch.
        if (span.width() > 0)
            previous = position;
    }
    return {};
}

std::string Headings::group_of(Position grouped) const
{
    for (int index : order_) {
        const HeaderColumn& column = columns_[index];
        if (column.first_field <= grouped.value + 1 && grouped.value + 1 <= column.last_field)
            return core::str_collapse_blanks(column.caption);
    }
    return {};
}

std::int64_t Headings::total_width() const
{
    std::int64_t total = 0;
    for (const HeaderColumn& column : columns_)
        total += column.width;
    return total;
}

void Headings::take_widths_from_edges()
{
    // Without a room arrange computes no spans, and taking them over would overwrite the widths
    // with stale values.
    for (Position position; room > 0 && has(position); ++position)
        set_width(position, (*this)[position].span.width());
}

} // namespace grid
