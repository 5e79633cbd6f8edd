#include "grid/sheet/sheet.hpp"

#include "core/text/numbers.hpp"
#include "core/text/tokens.hpp"
#include "drawing/interface_style.hpp"
#include "grid/protocol.hpp"

#include <algorithm>

namespace grid {

Csheet::Csheet(Cvencon& parent, int id, char type, std::string_view options)
    : Cvencon(parent, id, type)
{
    auto is_on = [&](char letter, int usually) {
        return core::modifier_value(options, letter, usually, usually, 0, 1) != 0;
    };
    look_.vertical_lines = is_on('v', 1);
    look_.horizontal_lines = is_on('h', 1);
    look_.raised = is_on('L', 1);
    selection_follows_ = is_on('s', 0);
    drags_without_alt_ = is_on('d', 0);
    deletes_always_ = is_on('b', 0);
    set_font(drawing::interface_font(core::modifier_value(options, 'l', 1, 1, 0, 3)));
    create_window().set_border(true);
}

Csheet::~Csheet()
{
    if (edit_ && edit_->box)
        edit_->box->procedure = {};
    write_settings();
}

void Csheet::apply_layout(std::string_view line, int)
{
    line.remove_prefix(std::min(line.find_first_not_of(" \t"), line.size()));
    if (line.starts_with('@'))
        return order_.set_columns(line.substr(1));
    if (line.starts_with('&'))
        return order_.set_initial_text(line.substr(1));
    if (!line.empty())
        bind(line);
}

void Csheet::bind(std::string_view line)
{
    window::HandlerRunning running{window()};
    write_settings();
    row_set_ = line.starts_with('$') ? core::text_to_int(core::str_token(line, 0)->substr(1)) : 0;
    columns_.define(line, id, look_.font.average_width());
    read_settings();
    rows_ = current_row_ = first_row_ = 0;
    sorted_key_ = -1;
    SheetRequest opened{SheetRequest::Code::opened};
    ask(opened);
    recount();
    layout_columns();
    EventMessage read_rows{.message = order_chosen_message, .wparam = id};
    tell_parent(read_rows);
}

void Csheet::measure()
{
    set_inner_size(-8 * look_.font.average_width(), -8 * look_.font.character_height());
    tab_stop = forms::TabStop::always;
}

int Csheet::handle_message(EventMessage& event)
{
    switch (event.message) {
    case message::paint:
        paint();
        return handled;
    case message::destroy: // the control may be freed much later, when its successor has read them
        write_settings();
        settings_name_.clear();
        return handled;
    case message::size:
        scroll_to_row(first_row_);
        layout_columns();
        return handled;
    case sheet_message::columns_changed:
        layout_columns();
        return handled;
    case message::set_focus:
    case message::kill_focus:
        invalidate();
        return handled;
    case message::key_down:
        on_key_down(event);
        return handled;
    case message::command:
        if (event.code() <= 1)
            on_command(event.wparam & 0xFFFF);
        return handled;
    case message::vertical_scroll:
        end_edit(Entry::drop);
        scroll_to_row(window().bar(Axis::vertical).position_after(event));
        return handled;
    case message::horizontal_scroll:
        end_edit(Entry::drop);
        scroll_columns(event.wparam, event.lparam);
        return handled;
    case sheet_message::recount:
    case sheet_message::recounted: {
        recount();
        EventMessage told{.message = sheet_message::recounted, .wparam = id, .lparam = current_row_};
        tell_parent(told);
        return handled;
    }
    default:
        return handle_mouse(event);
    }
}

int Csheet::ask(SheetRequest& request)
{
    EventMessage event{.message = message::notify, .wparam = id, .data = &request};
    tell_parent(event);
    return window().is_alive() ? request.result : 0;
}

int Csheet::ask_row_count()
{
    SheetRequest request{.code = SheetRequest::Code::row_count, .row_count = rows_};
    ask(request);
    return request.row_count;
}

void Csheet::ask_cell(int row, const SheetColumn& column, forms::CellRequest& request)
{
    if (!has_row(row))
        return;
    request.row = row_for_window(row, column);
    request.field = column.control_id;
    notify(forms::notification::cell_request, 0, &request);
}

int Csheet::report_cell(int row, int field, std::string_view text)
{
    core::Cvar value{text};
    forms::CellReport report{row, field, std::string{text}, &value};
    return notify(forms::notification::cell_report, 0, &report);
}

void Csheet::set_current_row(int row)
{
    if (selection_follows_ && selection_.size() == 1)
        selection_ = {row};
    invalidate();
    if (std::exchange(current_row_, row) == row)
        return;
    report_cell(row, row_event::became_current);
    EventMessage event{.message = sheet_message::row_changed, .wparam = id, .lparam = current_row_};
    tell_parent(event);
}

int Csheet::select(int row, int mode)
{
    if (rows_ == 0)
        return -1;
    window::HandlerRunning running{window()};
    row = std::clamp(row, 0, rows_ - 1);
    if (mode != forms::select_mode::none)
        selection_ = {row};
    show_row(row);
    return 0;
}

int Csheet::select_previous(bool)
{
    return current_row_ > 0 ? select(current_row_ - 1) : -1;
}

int Csheet::select_next(bool)
{
    return current_row_ < rows_ - 1 ? select(current_row_ + 1) : -1;
}

int Csheet::set_count(int count, int row, int)
{
    window::HandlerRunning running{window()};
    rows_ = std::max(count, 0);
    recount();
    if (row >= 0)
        select(row);
    return 0;
}

int Csheet::refresh_item(int row, bool to_the_end)
{
    Rect band = row_band(row);
    if (to_the_end)
        band.bottom = window().client().bottom;
    window().invalidate(band);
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

} // namespace grid
