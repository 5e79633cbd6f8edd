#include "grid/sheet/sheet.hpp"

#include "core/text/tokens.hpp"
#include "drawing/interface_style.hpp"
#include "window/presenter.hpp"

#include <algorithm>

namespace grid {

Csheet::Csheet(Cvencon& parent, int id, std::string_view options, std::string_view)
    : Csheet(parent, id, 'X', options)
{
}

Csheet::Csheet(Cvencon& parent, int id, char type, std::string_view options)
    : Cvencon(parent, id, type)
{
    view_.columns = std::make_shared<SheetColumnSet>(*this);
    auto is_on = [&](char letter, int usually) {
        return core::modifier_value(options, letter, usually, usually, 0, 1) != 0;
    };
    bool is_table = type == 'X';
    view_.has_headings = is_on('t', is_table);
    view_.has_row_header = is_on('i', is_table);
    look_.alternate_rows = is_table && is_on('r', 0);
    edits_on_click_ = is_table && is_on('m', 0);
    look_.vertical_lines = is_on('v', 1);
    look_.horizontal_lines = is_on('h', 1);
    look_.raised = is_on('L', 1);
    selection_follows_ = is_on('s', 0);
    drags_without_alt_ = is_on('d', 0);
    deletes_always_ = is_on('b', 0);
    look_.font = drawing::interface_font(core::modifier_value(options, 'l', 1, 1, 0, 3));
    view_.row_height = look_.row_height();
    create_window().set_border(true);
}

Csheet::~Csheet()
{
    for (const std::shared_ptr<Window>& child : window().children()) {
        if (!forms::control_of(child.get())) // an editor
            child->procedure = {};
    }
    window().procedure = {};
    hide_record_tip();
    write_settings();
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
        entry_.forget();
        hide_record_tip();
        return handled;
    case message::size:
    case sheet_message::columns_changed:
        view_.area = inner_area();
        scroll_to_row(first_row());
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
        on_command_message(event);
        return handled;
    case message::vertical_scroll:
    case message::horizontal_scroll:
        on_scroll(event);
        return handled;
    case message::wheel:
        if (!view_.bar(Axis::vertical).can_scroll())
            return default_processing(event);
        scroll_to_row(first_row() + (event.lparam > 0 ? -1 : 1)); // the focus stays where the user types
        return handled;
    case sheet_message::recount:
    case sheet_message::recounted: {
        count_rows(); // more have been fetched, which is no reason to disturb an entry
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
    if (!window().is_alive())
        return 0;
    if (std::shared_ptr<SheetRowSource> source = source_; !source || !source->handle_request(request)) {
        EventMessage event{.message = message::notify, .wparam = id, .data = &request};
        tell_parent(event);
    }
    return window().is_alive() ? request.result : 0;
}

SheetRequest Csheet::about_cell(Code code, int row, const SheetColumn& column) const
{
    return {.code = code,
            .row = row,
            .column = columns().find_key(column.key),
            .key = column.key,
            .control_id = column.control_id};
}

int Csheet::ask_row_count()
{
    SheetRequest request{Code::row_count};
    ask(request);
    return request.row_count;
}

core::Cvar Csheet::cell_value(int position, int row)
{
    std::shared_ptr<SheetRowSource> source = source_;
    if (!source || !view_.has_row(row) || !columns().has(position))
        return {};
    int field = columns().all[position].control_id;
    return source->cell_value(field, row_for_window(row, field));
}

int Csheet::report_cell(int row, int field, std::string_view text)
{
    core::Cvar value{text};
    forms::CellReport report{row, field, std::string{text}, &value};
    return notify(notification::cell_report, 0, &report);
}

} // namespace grid
