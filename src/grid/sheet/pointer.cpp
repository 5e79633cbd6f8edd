/*
 * Turns mouse messages into clicks, selections, resizing, sorting, editing and drags. A press
 * first has to get the focus, which a refused entry prevents; it then records where it began, and
 * drag_ says what it may become. Moves turn a held press into a real drag, and the release ends
 * the drag or counts as a click. Rows in a hit are relative to the first shown row, while
 * anchor_row_ and the selection hold absolute ones.
 */
#include "grid/sheet/sheet.hpp"

#include "core/text/text.hpp"

#include <algorithm>

namespace grid {

namespace {

using Kind = SheetHit::Kind;

// A click at the edge of a cell selects its whole text.
std::optional<Point> caret_point(const SheetHit& hit)
{
    return hit.kind == Kind::cell ? std::optional{hit.point} : std::nullopt;
}

} // namespace

int Csheet::handle_mouse(EventMessage& event)
{
    switch (event.message) {
    case message::left_down:
        on_left_down(hit_test(event.point));
        break;
    case message::left_up:
        if (ends_press())
            on_left_up(hit_test(event.point));
        break;
    case message::left_double_click:
        on_double_click(hit_test(event.point));
        break;
    case message::right_down:
        on_right_down(hit_test(event.point));
        break;
    case message::right_up:
        if (ends_press())
            on_right_up(hit_test(event.point));
        break;
    case message::mouse_move:
        on_mouse_move(hit_test(event.point));
        break;
    case message::middle_up:
        // Reports the current row, wherever the pointer is.
        report_cell(current_row_, row_event::middle_click);
        break;
    case message::set_cursor:
        this_desktop().set_cursor(cursor_at(hit_test(event.point)));
        break;
    case message::mouse_leave:
        hover_over_corner(false);
        break;
    case message::capture_lost:
        // Whatever took the mouse away, the drag ends without effect.
        drag_ = Drag::none;
        invalidate();
        break;
    default:
        return default_processing(event);
    }
    return handled;
}

SheetHit Csheet::hit_test(Point point) const
{
    Rect area = view_.area;
    if (bars_.have_tabs() && drag_ == Drag::none && (point.x >= area.right || point.y >= area.bottom))
        return {Kind::tabs, -1, -1, point};
    return view_.hit_test(point);
}

// What is refused gets the focus back itself.
bool Csheet::take_focus()
{
    // The entry is finished first, because taking the focus would pull it away from a value that
    // is still refused.
    press_ = entry_.finish_row() && window().take_focus() ? Press::taken : Press::refused;
    return press_ == Press::taken;
}

// A release counts only after its press. When a menu has taken that of an earlier one, this one may follow a
// press elsewhere, and the user be typing there. While the sheet holds the mouse, every release is its own:
// the right button may come and go during a drag.
bool Csheet::ends_press()
{
    if (press_ != Press::taken && this_desktop().capture() != &window())
        return false;
    // Cleared even if the line below says no, so that one press allows one release.
    press_ = Press::none;
    return window().holds(this_desktop().focus()) || forms::end_focused_entry();
}

Cursor Csheet::cursor_at(const SheetHit& hit) const
{
    if (hit.kind == Kind::border)
        return Cursor::split_horizontal;
    if (hit.kind == Kind::heading || hit.kind == Kind::row_header)
        return Cursor::hand;
    return hit.kind == Kind::cell && entry_.is_open() && !hit.is_choice ? Cursor::text : Cursor::arrow;
}

void Csheet::hover_over_corner(bool over)
{
    // Repaints only on a change, since this is called for each move of the mouse.
    if (std::exchange(corner_hovered_, over) != over)
        window().invalidate({0, 0, row_height(), row_height()});
}

void Csheet::note_press(const SheetHit& hit)
{
    pressed_ = hit;
    // Absolute, so that it still names the same row after the sheet has scrolled during a drag.
    anchor_row_ = first_row() + hit.row;
    resize_line_ = hit.point.x;
    press_time_ = this_desktop().now();
    drag_ = hit.is_in_cell() && (drags_without_alt_ || forms::alt_held()) ? Drag::waiting : Drag::none;
}

void Csheet::on_left_down(const SheetHit& hit)
{
    // Cleared before the focus is asked for, so that a refused press leaves no old one behind for
    // a later drag or repaint.
    pressed_ = {};
    if (!take_focus())
        return;
    if (hit.is_in_row() && !forms::shift_held() && !forms::control_held())
        clear_selection();
    note_press(hit);
    if (hit.is_in_cell() && edits_on_click_)
        entry_.begin_or_insert(anchor_row_, hit.column, caret_point(hit));
    // An entry may be open now, or a row drag may begin after a delay; neither takes the capture.
    if (hit.is_in_cell() && (edits_on_click_ || drag_ == Drag::waiting))
        return;
    if (!hit.is_in_row() && hit.kind != Kind::heading && hit.kind != Kind::border)
        return;
    drag_ = hit.is_in_row()            ? Drag::row_pressed
            : hit.kind == Kind::border ? Drag::border
                                       : Drag::heading_pressed;
    invalidate();
    // Without this the sheet would capture a mouse whose button is already up, and go on dragging
    // until the next click.
    if ((this_desktop().buttons() & window::mouse::left) == 0) // a message has taken the release
        return on_left_up(hit);
    this_desktop().set_capture(&window());
}

void Csheet::on_mouse_move(const SheetHit& hit)
{
    constexpr int drag_delay = 200;
    hover_over_corner(hit.kind == Kind::corner);
    // Leaving the pressed heading makes it a move of the column; a release before that sorts.
    if (drag_ == Drag::heading_pressed && hit.column != pressed_.column)
        drag_ = Drag::column;
    if (drag_ == Drag::row_pressed && hit.row != pressed_.row && view_.has_row(anchor_row_))
        drag_ = Drag::rows;

    if (drag_ == Drag::border) {
        resize_line_ = hit.point.x;
        invalidate();
    } else if (drag_ == Drag::column) {
        this_desktop().set_cursor(Cursor::drag_move);
    } else if (drag_ == Drag::rows && view_.has_row(anchor_row_)) {
        // The inner clamp lets the pointer count as at most one row outside, so each move scrolls
        // by one row at most. With 20 whole rows from row 10, a pointer far below selects to row
        // 30 and the top row becomes 11; far above gives row 9 for both.
        int row = std::clamp(first_row() + std::clamp(hit.row, -1, view_.whole_rows()), 0, count() - 1);
        scroll_to_row(std::clamp(first_row(), row - view_.whole_rows() + 1, row));
        // Always from the anchor, so moving back makes the selection smaller again.
        select_range(anchor_row_, row);
    } else if (drag_ == Drag::waiting && this_desktop().now() - press_time_ >= drag_delay) {
        // Ended before the message goes out, so that one press starts one drag at most, and a
        // button released meanwhile starts none.
        drag_ = Drag::none;
        if (!view_.has_row(anchor_row_) || (this_desktop().buttons() & window::mouse::left) == 0)
            return;
        // The pressed row has to be part of what is dragged.
        if (!is_selected(anchor_row_))
            selection_.push_back(anchor_row_);
        invalidate();
        window().top().post(sheet_message::row_drag_started, id);
    }
}

void Csheet::on_left_up(const SheetHit& hit)
{
    // Taken before the capture is given back, because the handling of capture_lost resets drag_.
    Drag ended = std::exchange(drag_, Drag::none);
    if (this_desktop().capture() == &window())
        this_desktop().set_capture(nullptr);
    invalidate();
    if (ended == Drag::border) {
        end_resize(hit.point.x);
    } else if (ended == Drag::column) {
        // Left of the columns a hit may carry no column, so there the first shown one is the
        // target.
        columns().move_column(pressed_.column,
                              hit.point.x <= row_height() ? view_.first_column() : hit.column);
        layout_columns();
    } else if (ended == Drag::rows) {
        if (!selection_.empty())
            set_current_row(selection_.back());
        if (hit.is_in_row() && view_.has_row(first_row() + hit.row))
            accepts_click(hit);
    } else if (hit.kind == Kind::heading && ended == Drag::heading_pressed) {
        clear_selection();
        // Each click steps through the three directions by number: 0, 1, 2 and back to 0.
        sort_by(hit.column, static_cast<SheetDirection>((static_cast<int>(sort_direction_) + 1) % 3), hit);
    } else if (hit.kind == Kind::corner && !entry_.is_open()) {
        click_corner(hit);
    } else if (hit.is_in_row() && !(hit.is_in_cell() && edits_on_click_)) {
        // With editing on click, the press has already dealt with the cell.
        click_row(hit);
    }
}

void Csheet::end_resize(int x)
{
    // A border that has not moved changes nothing, as on the first click of a double click.
    if (x == pressed_.point.x || !columns().has(pressed_.column))
        return;
    SheetColumn& column = columns().all[pressed_.column];
    // With the column at 100, a release at 180 makes it 80 wide. At 100 or further left it is
    // hidden, if can_hide() allows that.
    if (x > column.x)
        column.width = x - column.x;
    else if (columns().can_hide(column))
        column.visible = false;
    else
        beep();
    layout_columns();
}

bool Csheet::accepts_click(const SheetHit& hit)
{
    // The result starts at 1, so a click counts as accepted unless the handler sets it to 0.
    SheetRequest request{.code = Code::row_clicked, .result = 1, .hit = hit, .row = first_row() + hit.row};
    return ask(request) != 0;
}

void Csheet::click_row(const SheetHit& hit)
{
    int row = first_row() + hit.row, before = current_row_;
    if (!view_.has_row(row) || entry_.is_open())
        return;
    go_to_row(row);
    // The move comes before the question, so a refusal has to undo it. The rows are checked again,
    // as the handler may have removed some.
    if (!accepts_click(hit) || !view_.has_row(row)) {
        if (view_.has_row(before))
            go_to_row(before);
    } else if (forms::shift_held()) {
        // Extends from the row selected last, or takes just this one if there is none.
        select_range(selection_.empty() ? row : selection_.back(), row);
    } else if (!is_selected(row)) {
        selection_.push_back(row);
    } else if (forms::control_held()) {
        std::erase(selection_, row);
    }
}

void Csheet::on_double_click(const SheetHit& hit)
{
    if (hit.kind == Kind::border)
        return fit_column(hit.column);
    // The second press of a double click arrives only as this message, so outside the rows, or
    // after a refusal, it has to count as an ordinary press.
    if (!hit.is_in_row() || was_refused())
        return on_left_down(hit);
    if (!take_focus())
        return;
    if (!forms::shift_held() && !forms::control_held())
        clear_selection();
    // Editing goes first; the row is reported as activated only when no entry has opened.
    if (hit.is_in_cell() && !edits_on_click_ &&
        entry_.begin_or_insert(first_row() + hit.row, hit.column, caret_point(hit)))
        return;
    if (view_.has_row(current_row_))
        report_cell(current_row_, row_event::activated);
}

void Csheet::fit_column(int position)
{
    constexpr int measured_rows = 1000;
    SheetColumn column = columns().all[position];
    int widest = 0;
    // At most 1000 rows are asked, so that a long list does not hold up the user; wider texts
    // further down may be cut.
    for (int row = 0; row < std::min(count(), measured_rows); ++row) {
        SheetRequest request = about_cell(Code::cell, row_for_window(row, column.control_id), column);
        ask(request);
        widest = std::max(widest, look_.font.text_width(core::str_flatten_lines(request.text)));
    }
    if (widest == 0)
        widest = look_.font.text_width(column.caption) + 10 * SheetViewport::margin;
    // The position is passed counting from 1. paint_cell() takes one margin and two pixels off the
    // width, so a text of 60 gets 60 and one margin more.
    columns().set_width(position + 1, widest + 2 * SheetViewport::margin + 2);
}

void Csheet::on_right_down(const SheetHit& hit)
{
    if (!take_focus() || hit.kind != Kind::cell || !columns().has(hit.column))
        return;
    // The key is read before the current row changes, because that may run handlers which alter
    // the columns.
    int row = first_row() + hit.row, key = columns().all[hit.column].key;
    if (view_.has_row(row))
        set_current_row(row);
    else
        beep();
    forms::Cmenu own;
    forms::Cmenu& menu = window_menu_ ? *window_menu_ : own;
    // A copy, since fill_cell_menu() and the handler work on the window's own menu. The items go
    // back before the command runs, but only if the window has outlived the menu.
    std::vector<forms::MenuItem> windows_items = menu.items;
    fill_cell_menu(menu, hit);
    SheetRequest request{.code = Code::menu,
                         .result = 1,
                         .hit = hit,
                         .row = row,
                         .column = hit.column,
                         .key = key,
                         .menu = &menu,
                         .menu_owner = menu_owner_};
    int command = ask(request) != 0 ? menu.choose(window(), hit.point) : 0;
    if (&menu == window_menu_ && window().is_alive())
        menu.items = std::move(windows_items); // or it would grow with every click
    if (command != 0)
        on_command(command);
}

void Csheet::on_right_up(const SheetHit& hit)
{
    if (hit.kind == Kind::heading && !entry_.is_open()) {
        clear_selection();
        // The menu starts from no direction, so the next click on a heading begins the cycle anew
        // unless a choice sets one.
        sort_direction_ = SheetDirection::none;
        menu_column_ = hit.column;
        show_sort_menu(hit.point);
    } else if (hit.kind == Kind::corner) {
        click_corner(hit);
    }
    report_cell(current_row_, row_event::context_menu);
}

} // namespace grid
