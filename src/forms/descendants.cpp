#include "forms/container.hpp"
#include "forms/edit/edit.hpp"
#include "forms/requests.hpp"

namespace forms {

Window* Cveni::get_child_hwnd(int child)
{
    Cveni* control = find_by_id(child);
    return control && control->window().is_alive() ? &control->window() : nullptr;
}

int Cveni::send_to_child(int child, int message, int wparam, int lparam, std::any data)
{
    Window* target = get_child_hwnd(child);
    return target ? target->send(message, wparam, lparam, std::move(data)) : 0;
}

void Cveni::set_child_text(int child, std::string_view text)
{
    window_set_text(WindowRef{get_child_hwnd(child)}, text);
}

// A closed form still answers for its fields.
std::string Cveni::get_child_text(int child)
{
    Cveni* control = find_by_id(child);
    return control ? control->window().text() : std::string{};
}

int Cveni::get_child_check(int child)
{
    return send_to_child(child, message::get_value);
}

void Cveni::set_child_check(int child, int state)
{
    send_to_child(child, message::set_value, state);
}

void Cveni::enable_child(int child, bool enabled)
{
    if (Cveni* control = find_by_id(child))
        control->enable(enabled);
}

// The container has drawn its border.
void Cveni::show_child(int child, bool shown)
{
    if (Cveni* control = shown ? nullptr : find_by_id(child))
        control->pass_focus_on();
    Window* target = get_child_hwnd(child);
    if (target && target->parent())
        target->parent()->invalidate(target->rect().grown(2, 2));
    if (target)
        target->show(shown);
}

void Cveni::focus_child(int child)
{
    Window* target = get_child_hwnd(child);
    if (!target)
        return;
    if (auto* field = dynamic_cast<CvenE*>(control_of(target)))
        field->call_back();
    focus_in_view(*target);
}

void Cveni::set_child_text_color(int child, Colour colour)
{
    if (Cveni* control = find_by_id(child)) {
        control->text_colour = colour;
        control->window().invalidate();
    }
}

void Cveni::set_child_back_color(int child, Colour colour)
{
    if (Cveni* control = find_by_id(child)) {
        control->back_colour = colour;
        control->window().invalidate();
    }
}

int Cveni::get_list_selection(int list)
{
    auto* rows = get_child_interface<ListInterface>(list);
    return rows ? rows->get_selection() : 0;
}

int Cveni::select_list_item(int list, int row, int mode)
{
    auto* rows = get_child_interface<ListInterface>(list);
    return rows ? rows->select(row, mode) : 0;
}

int Cveni::set_list_items(int list, std::span<const std::string> texts, int row)
{
    auto* rows = get_child_interface<ListInterface>(list);
    return rows ? rows->set_items(texts, row) : 0;
}

int Cveni::set_list_count(int list, int count, int row, int flags)
{
    auto* rows = get_child_interface<ListInterface>(list);
    return rows ? rows->set_count(count, row, flags) : 0;
}

int Cveni::refresh_list_item(int list, int row, bool reselect)
{
    auto* rows = get_child_interface<ListInterface>(list);
    return rows ? rows->refresh_item(row, reselect) : 0;
}

std::vector<int>* Cveni::get_list_selected(int list)
{
    auto* rows = get_child_interface<ListInterface>(list);
    return rows ? rows->selected_rows() : nullptr;
}

void Cveni::use_alternate_list_font(int list)
{
    if (auto* rows = get_child_interface<ListInterface>(list))
        rows->set_alternate_font(true);
}

int Cveni::list_min_item(int list)
{
    const int current = get_list_selection(list);
    const std::vector<int>* selected = get_list_selected(list);
    return current != -1 || !selected || selected->empty() ? current : std::ranges::min(*selected);
}

int Cveni::get_header_column_count(int list)
{
    auto* header = get_child_interface<HeaderInterface>(list);
    return header ? header->column_count() : 0;
}

std::vector<int> Cveni::get_header_column_widths(int list)
{
    auto* header = get_child_interface<HeaderInterface>(list);
    return header ? header->column_geometry(0) : std::vector<int>{};
}

int Cveni::get_header_column_left(int list, int column, int measure)
{
    auto* header = get_child_interface<HeaderInterface>(list);
    return header ? header->column_offset(column, measure) : 0;
}

bool Cveni::get_header_flat_state(int list)
{
    auto* header = get_child_interface<HeaderInterface>(list);
    return header && header->is_flat();
}

std::string Cveni::get_editor_text(int editor)
{
    auto* text = get_child_interface<EditorInterface>(editor);
    return text ? text->get_text() : std::string{};
}

int Cveni::set_editor_text(int editor, std::string_view text)
{
    auto* target = get_child_interface<EditorInterface>(editor);
    return target ? target->set_text(text) : 0;
}

void Cveni::rebuild_container(int container, std::string_view layout)
{
    if (auto* panel = dynamic_cast<CvenT*>(find_by_id(container)))
        panel->rebuild(layout);
}

int notify_list_row_changed(Cvencon& form, int list, int column, int row, std::string_view text)
{
    window::HandlerRunning running{form.window()};
    CellReport report{row, list + 1 + column, std::string{text}};
    EventMessage event = command_event(notification::cell_report, list, 0, &report);
    event.window = form.window();
    const int answer = form.handle_event(event);
    form.refresh_list_item(list, row);
    return std::min(answer, 0);
}

} // namespace forms
