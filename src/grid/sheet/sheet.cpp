#include "grid/sheet/sheet.hpp"

#include "drawing/interface_style.hpp"
#include "window/presenter.hpp"

#include <algorithm>

namespace grid {

namespace {

constexpr forms::OptionLetter letters[] = {
    {'l', 1, 1, 0, 3, "interface font"},
    {'v', 1, 1, 0, 1, "vertical lines"},
    {'h', 1, 1, 0, 1, "horizontal lines"},
    {'L', 1, 1, 0, 1, "raised headings"},
    {'i', 1, 1, 0, 1, "column of row numbers"},
    {'t', 1, 1, 0, 1, "headings"},
    {'r', 0, 0, 0, 1, "rows in two colours"},
    {'s', 0, 0, 0, 1, "the selected row follows the current one"},
    {'m', 0, 0, 0, 1, "a click begins to edit"},
    {'d', 0, 0, 0, 1, "rows are dragged without Alt"},
    {'b', 0, 0, 0, 1, "Delete works although nothing can be edited"},
};

} // namespace

Csheet::Csheet(Cvencon& parent, int id, std::string_view options, std::string_view)
    : Csheet(parent, id, 'X', forms::OptionReader{letters, options})
{
}

Csheet::Csheet(Cvencon& parent, int id, char type, const forms::OptionReader& option)
    : Cvencon(parent, id, type)
{
    view_.columns = std::make_shared<SheetColumnSet>(*this);
    bool is_table = type == 'X';
    view_.has_headings = option('t');
    view_.has_row_header = option('i');
    look_.alternate_rows = is_table && option('r');
    edits_on_click_ = is_table && option('m');
    look_.vertical_lines = option('v');
    look_.horizontal_lines = option('h');
    look_.raised = option('L');
    selection_follows_ = option('s');
    drags_without_alt_ = option('d');
    deletes_always_ = option('b');
    look_.font = drawing::interface_font(option('l'));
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
    bars_.hide_tip();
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
        bars_.hide_tip();
        return handled;
    case message::size:
    case sheet_message::columns_changed:
        view_.area = bars_.room();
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

forms::ControlType sheet_type()
{
    return {forms::make_control<Csheet>, "a sheet whose cells are edited in place", letters};
}

} // namespace grid
