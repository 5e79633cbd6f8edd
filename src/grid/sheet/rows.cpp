#include "grid/sheet/sheet.hpp"

#include "window/presenter.hpp"

#include <algorithm>

namespace grid {

void Csheet::recount()
{
    entry_.drop(); // its row may be another by now
    count_rows();
}

void Csheet::count_rows()
{
    clear_selection();
    view_.rows = std::max(ask_row_count(), 0);
    if (entry_.is_open() && !view_.has_row(entry_.row()))
        entry_.drop();
    if (int last = std::max(view_.rows - 1, 0); current_row_ > last) {
        current_row_ = last;
        current_row_fell_ = true;
    }
    scroll_to_row(first_row());
}

// The window may have set the count itself.
void Csheet::follow_change(int rows_before, int step)
{
    if (view_.rows == rows_before && view_.rows < INT32_MAX)
        view_.rows += step;
    recount();
}

void Csheet::refresh(Refresh how)
{
    constexpr int slide_timer = 1, slide_interval = 50;
    window::HandlerRunning running{window()};
    if (how == Refresh::sliding && window().is_visible()) {
        Point corner = window().top().from_screen(window().to_screen({}));
        slide_ = {window().top().picture(),
                  Rect{0, view_.cells_top(), view_.area.right, view_.area.bottom}.moved(corner)};
        window().set_timer(slide_timer, slide_interval, [this] {
            slide_on();
            if (!slide_)
                window().kill_timer(slide_timer);
        });
    }
    entry_.forget_place_of_new_row();
    recount();
}

// The old rows leave at the top, ever faster.
void Csheet::slide_on()
{
    slide_->rows.top += ++slide_->step * row_height();
    if (slide_->rows.top >= slide_->rows.bottom)
        slide_.reset();
    window().invalidate();
}

void Csheet::set_current_row(int row)
{
    if (selection_follows_ && selection_.size() == 1)
        refresh_item(std::exchange(selection_.front(), row));
    go_to_row(row);
}

void Csheet::go_to_row(int row)
{
    refresh_item(current_row_);
    refresh_item(row);
    bool fell = std::exchange(current_row_fell_, false);
    if (std::exchange(current_row_, row) == row && !fell)
        return;
    report_cell(row, row_event::became_current);
    EventMessage event{.message = sheet_message::row_changed, .wparam = id, .lparam = current_row_};
    tell_parent(event);
}

void Csheet::go_to_top()
{
    view_.start_at_row(0);
    current_row_ = 0;
}

int Csheet::select(int row, int mode)
{
    if (view_.rows == 0)
        return -1;
    window::HandlerRunning running{window()};
    row = std::clamp(row, 0, view_.rows - 1);
    if (mode != forms::select_mode::none)
        select_range(row, row);
    show_row(row);
    return 0;
}

int Csheet::select_previous(bool)
{
    return current_row_ > 0 ? select(current_row_ - 1) : -1;
}

int Csheet::select_next(bool)
{
    return current_row_ < view_.rows - 1 ? select(current_row_ + 1) : -1;
}

int Csheet::set_count(int count, int row, int)
{
    window::HandlerRunning running{window()};
    view_.rows = std::max(count, 0);
    entry_.forget_place_of_new_row();
    recount();
    if (row >= 0)
        select(row);
    return 0;
}

int Csheet::refresh_item(int row, bool to_the_end)
{
    Rect band = view_.row_band(row);
    if (to_the_end)
        band.bottom = window().client().bottom;
    window().invalidate(band.intersected(view_.area));
    return 0;
}

void Csheet::use_selection_list(std::vector<int>* rows)
{
    selection_ = rows ? *rows : std::vector<int>{};
    invalidate();
}

bool Csheet::is_selected(int row) const
{
    return std::ranges::find(selection_, row) != selection_.end();
}

void Csheet::clear_selection()
{
    selection_.clear();
    invalidate();
}

void Csheet::select_range(int from, int to)
{
    clear_selection();
    int step = from <= to ? 1 : -1;
    for (int row = from; row != to + step; row += step)
        selection_.push_back(row);
}

void Csheet::show_row(int row)
{
    if (!view_.is_whole(row))
        scroll_to_row(row - view_.whole_rows() / 2);
    set_current_row(row);
}

void Csheet::delete_row(int row)
{
    if (!view_.has_row(row))
        return;
    int before = count();
    SheetRequest request{.code = Code::delete_row, .row = row};
    ask(request);
    if (!request.row_deleted)
        return;
    follow_change(before, -1);
    if (count() > 0)
        show_row(std::clamp(request.row, 0, count() - 1));
    tell({.code = Code::row_deleted, .row = row});
}

void Csheet::beep()
{
    this_desktop().presenter().beep();
}

} // namespace grid
