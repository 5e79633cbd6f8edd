#include "window/stock/list_box.hpp"

#include "core/text/characters.hpp"
#include "window/desktop.hpp"

namespace window {

namespace {

bool begins_with(std::string_view text, std::u32string_view letters)
{
    std::size_t position = 0;
    return std::ranges::all_of(letters, [&](char32_t letter) {
        return position < text.size() &&
               core::base_character(core::next_character(text, position)) == core::base_character(letter);
    });
}

} // namespace

int first_row_with(std::span<const std::string> texts, std::u32string_view letters)
{
    const auto begins_so = [&](const std::string& text) { return begins_with(text, letters); };
    const auto found = std::ranges::find_if(texts, begins_so);
    return letters.empty() || found == texts.end() ? -1 : static_cast<int>(found - texts.begin());
}

int RowSearch::find(std::span<const std::string> texts, int current, char32_t letter)
{
    constexpr int longest_pause = 1000; // milliseconds
    if (letter <= ' ' || texts.empty())
        return -1;
    const std::int64_t now = this_desktop().now();
    if (now - std::exchange(last_time_, now) > longest_pause)
        typed_.clear();
    typed_ += letter;
    auto find_from = [&](int first) {
        const int count = static_cast<int>(texts.size());
        for (int i = 0; i < count; ++i)
            if (const int row = (first + i) % count; begins_with(texts[row], typed_))
                return row;
        return -1;
    };
    if (typed_.size() > 1)
        if (const int row = find_from(std::max(current, 0)); row >= 0)
            return row;
    typed_ = letter;
    return find_from(current + 1);
}

void ListBox::set_style(const Style& style)
{
    if (style_ == style)
        return;
    style_ = style;
    set_top_row(top_);
    invalidate();
}

void ListBox::set_texts(std::vector<std::string> texts)
{
    set_count(static_cast<int>(texts.size()));
    texts_ = std::move(texts);
    set_top_row(0);
}

void ListBox::set_count(int count, std::vector<int> heights)
{
    count_ = std::max(count, 0);
    heights_ = std::move(heights);
    texts_.clear();
    selected_.clear();
    caret_ = -1;
    anchor_ = 0;
    set_top_row(top_);
    invalidate();
}

void ListBox::insert_row(int row, std::string text)
{
    row = std::clamp(row, 0, count_);
    if (std::ssize(texts_) == count_)
        texts_.insert(texts_.begin() + row, std::move(text));
    if (!heights_.empty())
        heights_.insert(heights_.begin() + row, 0);
    std::set<int> moved;
    for (int selected : selected_)
        moved.insert(moved.end(), selected + (selected >= row));
    selected_ = std::move(moved);
    caret_ += caret_ >= row;
    ++count_;
    set_top_row(top_);
    invalidate();
}

void ListBox::delete_row(int row)
{
    if (row < 0 || row >= count_)
        return;
    if (row < std::ssize(texts_))
        texts_.erase(texts_.begin() + row);
    if (row < std::ssize(heights_))
        heights_.erase(heights_.begin() + row);
    std::set<int> moved;
    for (int selected : selected_)
        if (selected != row)
            moved.insert(moved.end(), selected - (selected > row));
    selected_ = std::move(moved);
    caret_ = caret_ == row ? -1 : caret_ - (caret_ > row);
    --count_;
    set_top_row(top_);
    invalidate();
}

void ListBox::set_row_height(int row, int height)
{
    if (row >= 0 && row < std::ssize(heights_))
        heights_[row] = height;
    set_top_row(top_);
    invalidate();
}

void ListBox::clear_selection()
{
    for (auto row = selected_.lower_bound(top_); row != selected_.end() && !row_area(*row).empty(); ++row)
        invalidate_row(*row);
    selected_.clear();
    if (!style_.multiple && std::exchange(caret_, -1) >= 0)
        invalidate_row(0); // where the frame of the focus rests
}

void ListBox::select(int row)
{
    if (!style_.multiple)
        clear_selection();
    if (row < 0 || row >= count_)
        return;
    invalidate_row(std::max(caret_, 0));
    selected_.insert(caret_ = anchor_ = row);
    invalidate_row(row);
}

void ListBox::select_range(int first, int last)
{
    for (int row = std::max(first, 0); row <= std::min(last, count_ - 1); ++row)
        selected_.insert(selected_.end(), row);
    invalidate();
}

int ListBox::row_height(int row) const
{
    const int own = row >= 0 && row < std::ssize(heights_) ? heights_[row] : 0;
    return std::clamp(own > 0 ? own : style_.row_height, 1, 1 << 15);
}

int ListBox::rows_above(int last_row)
{
    int rows = 0;
    for (int room = client().height() - row_height(last_row);
         rows < last_row && (room -= row_height(last_row - rows - 1)) >= 0;)
        ++rows;
    return rows;
}

void ListBox::set_top_row(int row)
{
    ScrollBar down{style_.bar, 0, std::max(count_ - 1, 0), rows_above(count_ - 1) + 1};
    down.position = down.clamped(row);
    if (std::exchange(top_, down.position) != down.position)
        invalidate();
    set_bar(Axis::vertical, down);
}

void ListBox::bring_into_view(int row)
{
    if (row >= 0 && row < count_ && client().height() > 0)
        set_top_row(std::clamp(top_, row - rows_above(row), row));
}

int ListBox::row_at(int y) const
{
    if (heights_.empty() || y < 0)
        return canvas::saturated(1LL * top_ + (y >= 0 ? y / row_height(top_) : -1));
    int row = top_;
    while (row < count_ && (y -= row_height(row)) >= 0)
        ++row;
    return row;
}

Rect ListBox::row_area(int row)
{
    int y = 0;
    for (int above = top_; above < row && y < client().bottom; ++above)
        y += row_height(above);
    return row < top_ || row >= count_ || y >= client().bottom
               ? Rect{}
               : Rect{0, y, client().right, y + row_height(row)};
}

int ListBox::handle(EventMessage& event)
{
    switch (event.message) {
    case message::size:
        set_top_row(top_);
        return 0;
    case message::vertical_scroll:
        set_top_row(bar(Axis::vertical).position_after(event));
        return 0;
    case message::key_down:
        press(event.wparam);
        return 0;
    case message::character:
        if (const int row = search_.find(texts_, caret_, event.wparam); row >= 0)
            go_to(row, false, false);
        return 0;
    case message::left_down:
        select_with_mouse(event);
        return 0;
    case message::left_double_click:
        if (row_at(event.point.y) != caret_) // the first press was refused
            select_with_mouse(event);
        else if (takes_press() && on_double_click)
            on_double_click();
        return 0;
    default:
        return StockWindow::handle(event);
    }
}

void ListBox::paint()
{
    namespace colours = canvas::system_colour;
    const Rect wanted = paint_area();
    canvas().fill(wanted, style_.background);
    for (int row = top_, y = 0; row < count_ && y < wanted.bottom; y += row_height(row++)) {
        const Rect area{0, y, client().right, y + row_height(row)};
        if (area.bottom <= wanted.top)
            continue;
        if (paint_row) {
            canvas::SavedState saved{canvas()};
            paint_row(row, area);
        } else if (row < std::ssize(texts_)) {
            if (is_selected(row))
                canvas().fill(area, colours::highlight);
            canvas().text({2, y + (area.height() - font_metrics(style_.font).height()) / 2}, texts_[row],
                          style_.font,
                          is_selected(row) ? colours::highlight_text
                          : is_enabled()   ? style_.text_colour
                                           : colours::grey_text);
            if (has_focus() && row == std::max(caret_, 0))
                canvas().shape({.box = area}, {canvas::PenStyle::dot, 1, colours::window_text},
                               canvas::no_brush);
        }
    }
}

void ListBox::press(int pressed)
{
    const int page = std::max(row_at(client().bottom) - top_ - 1, 1);
    const std::pair<int, std::int64_t> destinations[] = {{key::up, caret_ - 1LL},
                                                         {key::down, caret_ + 1LL},
                                                         {key::page_up, 1LL * caret_ - page},
                                                         {key::page_down, 1LL * caret_ + page},
                                                         {key::home, 0},
                                                         {key::end, count_}};
    for (auto [known, row] : destinations)
        if (pressed == known && count_ > 0)
            go_to(static_cast<int>(std::clamp<std::int64_t>(row, 0, count_ - 1)), shift_held(), false);
}

void ListBox::go_to(int row, bool extends, bool toggles)
{
    const int anchor = anchor_;
    const bool leaves = style_.multiple && toggles && !extends && is_selected(row);
    if (!toggles)
        clear_selection();
    select(row);
    if (leaves)
        selected_.erase(row);
    if (style_.multiple && extends) {
        select_range(std::min(anchor, row), std::max(anchor, row));
        anchor_ = anchor;
    }
    bring_into_view(row);
    if (on_selection)
        on_selection();
}

bool ListBox::takes_press()
{
    refused_press_ = style_.takes_focus && !take_focus();
    return !refused_press_;
}

void ListBox::select_with_mouse(const EventMessage& event)
{
    if (!takes_press() || row_at(event.point.y) >= count_)
        return;
    go_to(row_at(event.point.y), shift_held(), control_held());
    const bool released = this_desktop().track_mouse(*this, [&](EventMessage& next) {
        if (const int row = std::min(row_at(next.point.y), count_ - 1);
            next.message == message::mouse_move && row >= 0 && row != caret_)
            go_to(row, true, control_held());
        if (next.message == message::left_up) // whoever owns the list waits for it too
            send(next);
        return next.message != message::left_up;
    });
    if (released && on_click)
        on_click();
}

} // namespace window
