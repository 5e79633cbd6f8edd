/*
 * Turns what the user does in a viewer into changes of its view. `handle_event` gets its messages
 * from `CvenG::handle_message` and answers `handled` or `pass_on`. Scroll keys are posted as
 * scroll messages and come back to `scroll_view`, while the other keys and the menu meet in
 * `run_command`. Scrolling moves `view_` and then calls `update_mapping`; dragging keeps its
 * rectangle in `band_`, which painting reads too, until the tracking ends and `zoom_to` gets the
 * selection.
 */
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"
#include "forms/dialogs.hpp"
#include "forms/requests.hpp"
#include "forms/viewer/viewer.hpp"

#include <cmath>

namespace forms {

using namespace core;

namespace {

enum Command { previous = 9000, fit_all, fit_real, zoom_out, zoom_in, configure, print_drawing, print_dump };

struct CommandItem {
    Command command;
    std::string_view text, key_name, icon;
    int keys[2];
};
// An entry with one key leaves the second place 0, and one without keys has two zeros, which is
// why `handle_key` refuses a pressed 0.
constexpr CommandItem commands[] = {
    {previous, "Zoom previo", "  \t(P)", "¡10ACAD", {'P'}},
    {fit_all, "Zoom ajusta", " \t(A)", "¡00ACAD", {'A'}},
    {fit_real, "Zoom real", "    \t(R)", "¡40ACAD", {'R'}},
    {zoom_out, "Zoom menos", "   \t(-)", "¡30ACAD", {key::del, key::subtract}},
    {zoom_in, "Zoom mas", "     \t(+)", "¡20ACAD", {key::insert, key::add}},
    {configure, "Configura impresora", "\t(C)", "¡;0BAR1", {}},
    {print_drawing, "Impresión de calidad", "\t(I)", "¡:0BAR1", {'I'}},
    {print_dump, "Impresión rápida (Volcado)", "\t(V)", "¡90BAR1", {'V'}},
};

struct ScrollKey {
    int key, message, code;
};
// Key down posts the code, key up posts `scroll::finished` with the same message. Home and End
// move sideways by half a view.
constexpr ScrollKey scroll_keys[] = {
    {key::page_up, message::vertical_scroll, scroll::page_back},
    {key::page_down, message::vertical_scroll, scroll::page_forward},
    {key::up, message::vertical_scroll, scroll::line_back},
    {key::down, message::vertical_scroll, scroll::line_forward},
    {key::home, message::horizontal_scroll, scroll::page_back},
    {key::end, message::horizontal_scroll, scroll::page_forward},
    {key::left, message::horizontal_scroll, scroll::line_back},
    {key::right, message::horizontal_scroll, scroll::line_forward},
};

constexpr int smallest_band = 10;

} // namespace

Cmenu& DrawingView::menu()
{
    // The items are added and translated at the first call only. What is enabled is set at each
    // call, as the zoom stack changes in between.
    if (menu_.items.empty())
        for (const CommandItem& item : commands)
            menu_.add_item(item.command, translate(item.text, item.key_name), item.icon);
    menu_.enable_command(previous, !zoom_stack_.empty());
    menu_.enable_command(fit_real, has_real_size_);
    return menu_;
}

int DrawingView::handle_event(EventMessage& event)
{
    switch (event.message) {
    case message::paint:
        paint();
        break;
    case message::size:
        client_ = owner_.window().client();
        update_mapping();
        break;
    case message::horizontal_scroll:
        return scroll_view(Axis::horizontal, event);
    case message::vertical_scroll:
        return scroll_view(Axis::vertical, event);
    case message::key_down:
        return handle_key(event.wparam);
    case message::key_up:
        if (auto* used = std::ranges::find(scroll_keys, event.wparam, &ScrollKey::key);
            used != std::end(scroll_keys))
            owner_.window().post(used->message, scroll::finished);
        break;
    case message::command:
        return run_command(event.id);
    case message::mouse_move:
        // `CvenG::handle_message` does not offer this message to the form, so it is done here; the
        // coordinates appear only if the form leaves the move unhandled.
        if (owner_.tell_parent(event) != handled)
            show_coordinates(event.point);
        break;
    case message::left_down:
        if (owner_.zooms_ && is_valid_)
            zoom_with_band(event.point);
        break;
    case message::right_down:
        if (owner_.zooms_)
            zoom_back();
        break;
    default:
        return pass_on;
    }
    return handled;
}

int DrawingView::scroll_view(Axis axis, const EventMessage& event)
{
    // Indexed by the scroll code, so the codes below `thumb_position` must keep this order: line
    // back, line forward, page back, page forward.
    constexpr double parts_of_the_view[] = {-0.125, 0.125, -0.5, 0.5};
    if (event.wparam < scroll::line_back || event.wparam > scroll::thumb_track)
        return pass_on;
    const auto [first, last] = axis == Axis::horizontal ? std::pair{&WorldRect::left, &WorldRect::right}
                                                        : std::pair{&WorldRect::top, &WorldRect::bottom};
    const double range = std::max(owner_.window().bar(axis).maximum, 1);
    // A thumb gives an absolute place, from which the present edge is subtracted: with `full_`
    // from 0 to 1000, a range of 200 and a thumb at 50, the view starts at 250. The other codes
    // give a share of the view's own size.
    double shift =
        event.wparam >= scroll::thumb_position
            ? rounded(full_.*first + (full_.*last - full_.*first) * event.lparam / range) - view_.*first
            : (view_.*last - view_.*first) * parts_of_the_view[event.wparam];
    // Edges of a whole world must stay whole: an eighth of a view 20 wide is 2.5 and moves it by
    // 2. Both edges take the same shift, so the size of the view is kept.
    shift = is_whole_ ? std::trunc(shift) : shift;
    view_.*first += shift;
    view_.*last += shift;
    update_mapping();
    return handled;
}

int DrawingView::handle_key(int pressed)
{
    if (auto* used = std::ranges::find(scroll_keys, pressed, &ScrollKey::key); used != std::end(scroll_keys))
    {
        // Posted rather than done here, so that keys take the same way as the bars, on which the
        // form is offered vertical scrolling first.
        owner_.window().post(used->message, used->code);
        return handled;
    }
    for (const CommandItem& item : commands)
        if (pressed != 0 && std::ranges::count(item.keys, pressed) > 0)
            return run_command(item.command);
    return pass_on;
}

// `print_drawing` goes through the question of `print`, `print_dump` does not. The printing itself
// happens in the condition of the last branch, whose body only reports a failure.
int DrawingView::run_command(int command)
{
    if (command == previous)
        zoom_back();
    else if (command == fit_all || command == fit_real)
        fit(command == fit_all ? whole : real_size);
    else if (command == zoom_out || command == zoom_in)
        zoom_by(command == zoom_out ? 2 : 0.5);
    else if (command == configure)
        configure_printer();
    else if (command != print_drawing && command != print_dump)
        return pass_on;
    else if (print(command == print_dump ? Print::dump : Print::ask) != 0)
        show_last_error(owner_.window());
    return handled;
}

void DrawingView::show_coordinates(Point point)
{
    const double width = std::abs(extents_.width());
    // The wider the extents, the fewer the decimals: 500 gives 3, 5000 gives 2 and 200000 none.
    const int decimals = is_whole_ || width > 100000 ? 0 : width > 1000 ? 2 : 3;
    owner_.show_in(owner_.coordinates_id_, double_to_text_grouped(to_world_x(point.x), decimals) + "  " +
                                               double_to_text_grouped(to_world_y(point.y), decimals));
}

void DrawingView::zoom_with_band(Point start)
{
    Rect selection = Rect::at(start, {});
    const bool is_released = this_desktop().track_mouse(owner_.window(), [&](EventMessage& event) {
        if (!message::is_mouse(event.message))
            return true;
        // Inverting twice restores the pixels, so the old band must be inverted away before
        // `band_` changes. At the first move there is none yet and the call does nothing.
        invert_band();
        band_ = selection = Rect{start.x, start.y, event.point.x, event.point.y}.normalised();
        invert_band();
        // World units per pixel: a view 400 wide on 800 pixels gives 0.5, so a band of 300 by 400
        // pixels shows its diagonal as 250.
        const double units = std::abs(view_.width()) / std::max(client_.width(), 1);
        owner_.show_in(owner_.coordinates_id_,
                       double_to_text_grouped(std::hypot(selection.width(), selection.height()) * units, 2));
        return event.message != message::left_up;
    });
    // Erased while `band_` still holds it, then reset so that later paintings leave it out.
    invert_band();
    band_.reset();
    // A band of less than 10 pixels in either direction does not zoom. The form may take the
    // selection, in pixels, through a pointer to a local that is valid only during the call.
    if (is_released && selection.width() >= smallest_band && selection.height() >= smallest_band &&
        owner_.notify(notification::zoom_selection, 0, &selection) != handled)
        zoom_to(drawing::map_drect_between(drawing::world_rect_of(client_), view_,
                                           drawing::world_rect_of(selection)));
}

} // namespace forms
