#include "grid/sheet/sheet.hpp"

#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"
#include "forms/controls/tab_strip.hpp"
#include "forms/tooltip.hpp"

namespace grid {

namespace scroll = forms::scroll;
using window::scroll_bar_thickness;

const window::ScrollBar& Csheet::bar(Axis axis) const
{
    if (!tab_strip_)
        return window().bar(axis);
    return axis == Axis::vertical ? vertical_bar_->range() : tab_strip_->scroll_bar().range();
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
    place_tab_strip();
    if (bar.can_scroll() != was_needed)
        layout_columns();
}

void Csheet::place_tab_strip()
{
    Rect cells = area(), client = window().client();
    tab_strip_->window().move({0, cells.bottom, cells.right, client.bottom});
    vertical_bar_->window().move({cells.right, 0, client.right, cells.bottom});
    vertical_bar_->window().show(vertical_bar_->range().can_scroll());
}

void Csheet::on_scroll(const EventMessage& event)
{
    if (event.wparam == scroll::finished)
        return hide_record_tip();
    if (edit_ && edit_->refused)
        beep();
    end_edit(Entry::drop);
    if (insert_pending())
        commit_row(OnVeto::cancel);
    if (event.message == message::horizontal_scroll)
        return scroll_columns(event.wparam, event.lparam);
    window().set_focus();
    scroll_to_row(bar(Axis::vertical).position_after(event));
    if (event.wparam == scroll::thumb_track)
        show_record_tip();
}

void Csheet::scroll_to_row(int row)
{
    first_row_ = std::clamp(row, 0, std::max(rows_ - whole_rows(), 0));
    set_bar(Axis::vertical,
            {.maximum = std::max(rows_ - 1, 0), .page = whole_rows(), .position = first_row_});
    place_open_editor();
    window().invalidate();
}

void Csheet::show_row(int row)
{
    if (row < first_row_ || row - first_row_ >= whole_rows())
        scroll_to_row(row - whole_rows() / 2);
    set_current_row(row);
}

void Csheet::scroll_columns(int code, int thumb)
{
    int last_start = columns_->column_at_offset(bar(Axis::horizontal).last_position());
    if (code == scroll::line_back)
        first_column_ = columns_->previous_visible(first_column_);
    else if (code == scroll::page_back)
        first_column_ = std::min(
            columns_->previous_visible(first_column_),
            columns_->column_at_offset(columns_->visible_offset(first_column_) - bar(Axis::horizontal).page));
    else if (code == scroll::line_forward || code == scroll::page_forward)
        first_column_ = std::min(columns_->next_visible(first_column_), std::max(last_start, first_column_));
    else if (code == scroll::thumb_track || code == scroll::thumb_position)
        first_column_ = columns_->column_at_offset(thumb);
    else if (code == scroll::to_start)
        first_column_ = columns_->first_visible();
    else if (code == scroll::to_end)
        first_column_ = last_start;
    place_columns();
}

void Csheet::bring_column_into_view(int position)
{
    int right = columns_->visible_offset(position + 1), room = area().width() - row_height_;
    first_column_ = std::min(std::max(first_column_, columns_->column_at_offset(right - room)), position);
    place_columns();
}

// Beside the thumb, as it is dragged.
void Csheet::show_record_tip()
{
    constexpr Colour tip_colour = 0xC4FFFF;
    SheetRequest request{.code = Code::record_text, .row_count = rows_, .row = first_row_};
    if (!own_record_text_ || ask(request) == 0)
        request.text = core::text_printf(core::translate("Registro %ld de %ld"), first_row_ + 1, rows_);
    if (!window().is_alive())
        return;
    if (!record_tip_)
        record_tip_ =
            forms::CvenTIP::create(window(), tip_colour, forms::CvenTIP::Placement::ends_at_the_point);
    Rect frame = window().screen_rect();
    std::int64_t track = frame.height() - 2 * scroll_bar_thickness;
    int y = static_cast<int>(first_row_ * track / std::max(rows_, 1)) + row_height_;
    record_tip_->show_text(request.text, Point{frame.right - 2 * scroll_bar_thickness, frame.top + y});
}

void Csheet::hide_record_tip()
{
    if (std::shared_ptr<forms::CvenTIP> tip = std::exchange(record_tip_, nullptr))
        tip->destroy();
}

} // namespace grid
