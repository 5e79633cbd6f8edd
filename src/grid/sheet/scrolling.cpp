#include "grid/sheet/sheet.hpp"

#include "core/translation/translation.hpp"
#include "forms/controls/tab_strip.hpp"
#include "forms/tooltip.hpp"

namespace grid {

namespace scroll = forms::scroll;
using window::scroll_bar_thickness;

Rect Csheet::inner_area() const
{
    Rect area = window().client();
    if (tab_strip_) {
        area.right -= vertical_bar_->range().can_scroll() ? std::min(scroll_bar_thickness, area.right) : 0;
        area.bottom -= std::min(scroll_bar_thickness, area.bottom);
    }
    return area;
}

void Csheet::show_view(Axis axis)
{
    set_bar(axis, view_.bar(axis));
    entry_.place();
    window().invalidate();
}

void Csheet::set_bar(Axis axis, const window::ScrollBar& bar)
{
    if (!tab_strip_)
        return window().set_bar(axis, bar);
    if (axis == Axis::horizontal) {
        tab_strip_->scroll_bar().set_range(bar);
        return tab_strip_->update_scroll_bar();
    }
    bool was_needed = vertical_bar_->range().can_scroll();
    vertical_bar_->set_range(bar);
    view_.area = inner_area();
    place_tab_strip();
    if (bar.can_scroll() != was_needed)
        layout_columns();
}

void Csheet::place_tab_strip()
{
    Rect cells = view_.area, client = window().client();
    tab_strip_->window().move({0, cells.bottom, cells.right, client.bottom});
    vertical_bar_->window().move({cells.right, 0, client.right, cells.bottom});
    vertical_bar_->window().show(vertical_bar_->range().can_scroll());
}

void Csheet::on_scroll(const EventMessage& event)
{
    if (event.wparam == scroll::finished)
        return hide_record_tip();
    if (event.message == message::horizontal_scroll)
        return scroll_columns(event.wparam, event.lparam);
    if (!entry_.is_open())
        window().set_focus();
    scroll_to_row(view_.bar(Axis::vertical).position_after(event));
    if (event.wparam == scroll::thumb_track)
        show_record_tip();
}

void Csheet::scroll_to_row(int row)
{
    view_.start_at_row(row);
    show_view(Axis::vertical);
}

void Csheet::scroll_columns(int code, int thumb)
{
    view_.scroll_columns(code, thumb);
    show_view(Axis::horizontal);
}

void Csheet::show_column(int position)
{
    view_.reveal_column(position);
    show_view(Axis::horizontal);
}

void Csheet::layout_columns()
{
    int first = columns().first_visible();
    if (fills_width() && columns().has(first))
        columns().all[first].width = std::max(view_.area.width() - row_height(), 0);
    view_.start_at_column(first);
    if (int edited = entry_.position(); edited >= 0) // the user is not to type blindly
        view_.reveal_column(edited);
    show_view(Axis::horizontal);
}

// Beside the thumb, as it is dragged.
void Csheet::show_record_tip()
{
    constexpr Colour tip_colour = 0xC4FFFF;
    SheetRequest request{.code = Code::record_text, .row_count = count(), .row = first_row()};
    if (!own_record_text_ || ask(request) == 0)
        request.text = core::translate_printf("Registro %ld de %ld", first_row() + 1, count());
    if (!window().is_alive())
        return;
    if (!record_tip_)
        record_tip_ =
            forms::CvenTIP::create(window(), tip_colour, forms::CvenTIP::Placement::ends_at_the_point);
    Rect frame = window().screen_rect();
    std::int64_t track = frame.height() - 2 * scroll_bar_thickness;
    int y = static_cast<int>(first_row() * track / std::max(count(), 1)) + row_height();
    record_tip_->show_text(request.text, Point{frame.right - 2 * scroll_bar_thickness, frame.top + y});
}

void Csheet::hide_record_tip()
{
    if (std::shared_ptr<forms::CvenTIP> tip = std::exchange(record_tip_, nullptr))
        tip->destroy();
}

} // namespace grid
