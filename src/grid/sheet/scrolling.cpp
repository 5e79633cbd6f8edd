#include "grid/sheet/sheet.hpp"

#include "core/translation/translation.hpp"

namespace grid {

namespace scroll = forms::scroll;

void Csheet::show_view(Axis axis)
{
    if (bars_.set(axis, view_.bar(axis))) {
        view_.area = bars_.room();
        layout_columns();
    }
    entry_.place();
    window().invalidate();
}

void Csheet::on_scroll(const EventMessage& event)
{
    if (event.wparam == scroll::finished)
        return bars_.hide_tip();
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

void Csheet::show_record_tip()
{
    SheetRequest request{.code = Code::record_text, .row_count = count(), .row = first_row()};
    if (!own_record_text_ || ask(request) == 0)
        request.text = core::translate_printf("Registro %ld de %ld", first_row() + 1, count());
    if (window().is_alive())
        bars_.show_tip(request.text, view_.bar(Axis::vertical), row_height());
}

} // namespace grid
