#include "grid/list/grid.hpp"

#include "core/text/text.hpp"
#include "drawing/font.hpp"
#include "forms/lists/list.hpp"

#include <algorithm>

namespace grid {

namespace {

constexpr int press_timer = 12;
constexpr int long_press = 800; // milliseconds

} // namespace

CellPlace CvenVCAM::place_at(Point point) const
{
    return {header() ? header()->column_at_x(point.x) : -1,
            ViewRow{point.y < 0 ? -1 : list_->box().row_at(point.y)}};
}

int CvenVCAM::handle_pointer_move(EventMessage& event)
{
    window().kill_timer(press_timer);
    CellPlace place = place_at(event.point);
    bool is_link = place.column < options_.link_columns && is_over_link(place, event.point.x);
    list_->window().cursor = is_link ? Cursor::hand : Cursor::arrow;
    set_hot(is_link || options_.hover_cell ? place : CellPlace{});
    return pass_to_window(event);
}

bool CvenVCAM::is_over_link(CellPlace place, int x)
{
    forms::CellRequest request;
    if (!ask_for_cell(place, request))
        return false;
    int width = row_font().text_width(before_icon(request.value.format()));
    Span cell = headings().placed(headings().position_of(place.column));
    int left = request.alignment <= 0   ? cell.left + 2
               : request.alignment == 1 ? cell.left + (cell.width() - width) / 2
                                        : cell.right - 2 - width;
    return width > 0 && x >= left && x <= left + width;
}

void CvenVCAM::set_hot(CellPlace place)
{
    if (place == hot_)
        return;
    invalidate_row(std::exchange(hot_, place).row);
    invalidate_row(place.row);
}

int CvenVCAM::handle_button(EventMessage& event)
{
    if (!core::is_one_of(event.message, message::left_up, message::right_up, message::middle_up))
        refused_press_ = !editors_.finish();
    if (refused_press_)
        return handled; // or what corrects the entry would go into the row of the click
    CellPlace place = place_at(event.point);
    track_left_button(event, place);
    set_current_column(place.column);
    if (options_.row_height_mode == 2 && !forms::control_held() && !forms::shift_held() &&
        (event.message == message::left_down || event.message == message::right_down))
        select(place.row.value);

    event.row = place.row.value;
    event.column = place.column;
    event.data = column(place.column).name;
    if (pass_to_window(event) == handled)
        return handled;
    if (event.message == message::middle_down && place.row.is_among(lines_.count())) {
        move_to(place.row);
        focus_column_editor(place.column);
    } else if (event.message == message::right_up) {
        report_row(row_event::context_menu, current_row());
    }
    return pass_on;
}

void CvenVCAM::track_left_button(const EventMessage& event, CellPlace place)
{
    constexpr int trembling = 3;
    if (event.message == message::left_down) {
        pressed_at_ = event.point;
        window().set_timer(press_timer, long_press, [this] {
            window().kill_timer(press_timer);
            if (this_desktop().buttons() & window::mouse::left)
                focus_column_editor(current_column_);
        });
        if (options_.selects_cells)
            select_cell(place);
    } else if (event.message == message::left_up && pressed_at_) {
        window().kill_timer(press_timer);
        Point moved = event.point - *std::exchange(pressed_at_, {});
        bool is_click = std::abs(moved.x) <= trembling && std::abs(moved.y) <= trembling;
        if (is_click && options_.link_columns > 0 && hot_.row.value >= 0)
            activate_row(place.row);
    }
}

void CvenVCAM::select_cell(CellPlace place)
{
    list_->invalidate();
    if (!view().source(place.row) || place.column < 0)
        return;
    using enum CellSelection::Click;
    selected_cells_.click(place, forms::shift_held() ? extends : forms::control_held() ? toggles : alone);
}

void CvenVCAM::fill_tip(forms::TipRequest& tip)
{
    std::optional<Position> position = headings().position_at(tip.cell);
    forms::CellRequest request;
    if (!position || !ask_for_cell({index_at(*position), ViewRow{tip.row}}, request))
        return;
    Span span = headings().visible(*position);
    std::string text = tip.has_tip ? tip.text.format() : column_at(*position).items.text_of(request.value);
    tip.has_tip = true;
    tip.has_icon = text.find(icon_mark) != text.npos;
    tip.cell = span.left;
    tip.cell_width = span.width();
    tip.text = core::Cvar{before_icon(text)};
}

} // namespace grid
