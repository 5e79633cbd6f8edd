#include "cube/cube_control.hpp"

#include "core/translation/translation.hpp"
#include "cube/commands.hpp"
#include "drawing/interface_style.hpp"
#include "forms/backgrounds.hpp"
#include "forms/dialogs.hpp"
#include "forms/menu.hpp"
#include "forms/utilities.hpp"

namespace cube {

using namespace forms;
using core::translate;

namespace {

constexpr std::string_view bar_names[] = {"Filtros", "Columnas", "Filas"};
constexpr int gap = 4;
constexpr int first_command = 25000;

template <Export kind>
void run_export(CubeSite& site, WindowRef owner)
{
    export_cube(kind, site, owner);
}

constexpr struct Command {
    std::string_view text, icon;
    void (*run)(CubeSite&, WindowRef);
    bool follows_a_line = false;
} commands[] = {
    {"Traspone", "¡10CUBO", [](CubeSite& site, WindowRef) { site.transpose(); }},
    {"Expande", "¡20CUBO", [](CubeSite& site, WindowRef) { site.expand_all(); }},
    {"Contrae", "¡30CUBO", [](CubeSite& site, WindowRef) { site.collapse_all(); }},
    {"Propiedades...", "¡=2BAR3", show_properties},
    {"Impresora", "¡11Discos", [](CubeSite& site, WindowRef owner) { print_cube(site, owner); }, true},
    {"Exporta microcubo...", "¡?0BAR1", run_export<Export::microcube>},
    {"Exporta a Excel...", "¡¡01001616ARCHIVOS", run_export<Export::excel>},
    {"Exporta a Word", "¡¡00001616ARCHIVOS", run_export<Export::word>},
    {"Exporta a HTM Archivo", "¡01Discos", run_export<Export::html>},
};

constexpr struct {
    int key;
    Axis axis;
    int code;
} scroll_keys[] = {
    {key::up, Axis::vertical, scroll::line_back},      {key::down, Axis::vertical, scroll::line_forward},
    {key::page_up, Axis::vertical, scroll::page_back}, {key::page_down, Axis::vertical, scroll::page_forward},
    {key::home, Axis::vertical, scroll::to_start},     {key::end, Axis::vertical, scroll::to_end},
    {key::left, Axis::horizontal, scroll::line_back},  {key::right, Axis::horizontal, scroll::line_forward},
};

const drawing::Cdibfon& font()
{
    return drawing::interface_font(1);
}

int bar_height()
{
    return font().line_height() + 2 * gap;
}

// From the top.
std::array<Orientation, 3> bars_of(const Pivot& pivot)
{
    return {outside, pivot.of_columns(), pivot.of_rows()};
}

} // namespace

CvenCUBO::CvenCUBO(Cvencon& parent, int id, std::string_view, std::string_view)
    : Cveni(parent, id, 'C', 'U')
{
    create_window().wants_double_clicks = false;
    site.on_change = [this] {
        lay_out();
        notify(forms::notification::cube_changed);
    };
}

void CvenCUBO::measure()
{
    set_inner_size(-1, -1);
    tab_stop = TabStop::always;
}

int CvenCUBO::reload(Ccubo definition)
{
    definition_ = std::move(definition);
    std::optional<chart::Ccargando> waiting;
    if (window().is_visible())
        waiting.emplace();
    return fill_cube_from_query(site, definition_);
}

Rect CvenCUBO::bar_area(Orientation orientation) const
{
    const std::array bars = bars_of(site.pivot());
    const auto above = !site.pivot().title.empty() + (std::ranges::find(bars, orientation) - bars.begin());
    return Rect::at({0, static_cast<int>(above) * bar_height()},
                    {window().client_area().right, bar_height()});
}

std::string CvenCUBO::label_text(int dimension) const
{
    const Pivot& pivot = site.pivot();
    return std::ranges::count(pivot.placements[outside].dimensions, dimension) != 0
               ? chosen_member_text(pivot.dimensions[dimension])
               : pivot.dimensions[dimension].name;
}

Rect CvenCUBO::label_area(int dimension) const
{
    for (Orientation bar : bars_of(site.pivot())) {
        Rect area = bar_area(bar).grown(0, -gap / 2);
        area.right = 4 * bar_height();
        for (int placed : site.pivot().placements[bar].dimensions) {
            area.left = area.right + gap;
            area.right = area.left + font().text_width(label_text(placed)) + 4 * gap;
            if (placed == dimension)
                return area;
        }
    }
    return {};
}

Rect CvenCUBO::table_area() const
{
    Rect area = window().client_area();
    area.top = bar_area(site.pivot().of_rows()).bottom;
    return area;
}

Point CvenCUBO::first_shown() const
{
    return {window().bar(Axis::horizontal).position, window().bar(Axis::vertical).position};
}

// The scroll bars are always there, so that they do not change the room that they are set for.
void CvenCUBO::lay_out()
{
    invalidate();
    const Table table{site.view()};
    Cdibdc context;
    context.font = font();
    drawing_.emplace(table, context, TableDrawing::Medium::screen, window().rect().width());
    for (Axis axis : {Axis::vertical, Axis::horizontal}) {
        const Size room = drawing_->room_in(table_area());
        const bool is_vertical = axis == Axis::vertical;
        window::ScrollBar bar{
            .shown = window::ScrollBar::Shown::always,
            .maximum =
                (is_vertical ? table.rows - table.heading_rows : table.columns - table.heading_columns) - 1,
            .page = is_vertical ? room.height : room.width};
        bar.position = bar.clamped(window().bar(axis).position);
        window().set_bar(axis, bar);
    }
}

void CvenCUBO::paint()
{
    Cdibdc context{window()};
    context.fill(window().client_area(), canvas::white);
    if (!site.is_filled() || !drawing_)
        return;
    const Pivot& pivot = site.pivot();
    context.font = drawing::interface_font(2);
    context.text(window().client_area().centre().x, bar_height() / 2, pivot.title, "h1v1");
    context.font = font();
    for (int name = 0; Orientation bar : bars_of(pivot)) {
        const Rect area = bar_area(bar);
        context.fill(area, bar == drop_bar_ ? look::pressed_face : system_colour::button_face);
        context.fill({area.left, area.bottom - 1, area.right, area.bottom}, look::faint_outline);
        context.text_colour = system_colour::grey_text;
        context.text(gap, area.centre().y, translate(bar_names[name++]), "v1");
        context.text_colour = canvas::black;
        for (int dimension : pivot.placements[bar].dimensions) {
            const Rect label = label_area(dimension);
            context.fill(label, look::outline);
            context.fill(label.grown(-1, -1), look::face);
            context.text(label.centre().x, label.centre().y, label_text(dimension), "h1v1");
        }
    }
    drawing_->draw(Table{site.view()}, context, table_area(), first_shown());
}

void CvenCUBO::press(Point point)
{
    window().set_focus();
    for (int dimension = 0; dimension < std::ssize(site.pivot().dimensions); ++dimension)
        if (label_area(dimension).contains(point))
            return drag(dimension, point);
    const std::optional<Point> place = cell_at(point);
    const TableCell cell = place ? Table{site.view()}.at(place->y, place->x) : TableCell{};
    if (cell.opener == TableCell::Opener::none)
        return;
    const MemberPath path =
        (cell.axis == site.pivot().of_rows() ? site.view().rows() : site.view().columns()).path_of(cell.node);
    site.change([&](Pivot& pivot) { pivot.toggle_member(cell.axis, path); });
}

std::optional<Point> CvenCUBO::cell_at(Point point) const
{
    return drawing_ && site.is_filled()
               ? drawing_->cell_at(Table{site.view()}, table_area(), first_shown(), point)
               : std::nullopt;
}

// What is cut in its cell is shown whole under the pointer.
void CvenCUBO::point_at(Point point)
{
    const std::optional<Point> place = cell_at(point);
    if (place == whole_text_of_)
        return;
    hide_whole_text();
    const TableCell cell = place ? Table{site.view()}.at(place->y, place->x) : TableCell{};
    if (!place || !drawing_->cuts(cell, place->x) || this_desktop().active() != &window().top())
        return;
    show_hint(window(), quote_caption(cell.text), point.x, point.y);
    whole_text_of_ = place;
}

void CvenCUBO::hide_whole_text()
{
    if (std::exchange(whole_text_of_, {}))
        hide_hint();
}

void CvenCUBO::drag(int dimension, Point from)
{
    Point to = from;
    bool is_dropped = false;
    this_desktop().track_mouse(window(), [&](EventMessage& event) {
        if (message::is_mouse(event.message))
            to = event.point;
        drop_bar_.reset();
        for (Orientation bar : bars_of(site.pivot()))
            if (bar_area(bar).contains(to))
                drop_bar_ = bar;
        invalidate();
        is_dropped = event.message == message::left_up;
        return !is_dropped && !event.is_key_down(key::escape);
    });
    const std::optional<Orientation> bar = std::exchange(drop_bar_, {});
    if (!is_dropped || !bar || dimension >= std::ssize(site.pivot().dimensions))
        return;
    if (label_area(dimension).contains(to)) {
        if (bar == outside)
            choose_member(dimension);
        return;
    }
    const auto position = std::ranges::count_if(site.pivot().placements[*bar].dimensions, [&](int other) {
        return other != dimension && label_area(other).centre().x < to.x;
    });
    site.change([&](Pivot& pivot) { pivot.move_dimension(dimension, *bar, static_cast<int>(position)); });
}

void CvenCUBO::choose_member(int dimension)
{
    std::vector<std::string> texts{translate("(Todos)")};
    for (const Member& member : site.pivot().dimensions[dimension].members)
        texts.push_back(shown_text(member));
    bool accepted = false;
    const int row = choose_from_list(site.pivot().dimensions[dimension].name, texts, {}, nullptr, &accepted);
    if (accepted && row >= 0)
        site.change([&](Pivot& pivot) { pivot.dimensions[dimension].chosen = row - 1; });
}

void CvenCUBO::scroll_by(Axis axis, const EventMessage& event)
{
    window().set_bar_position(axis, window().bar(axis).position_after(event));
    invalidate();
}

bool CvenCUBO::take_key(int pressed)
{
    for (const auto& [key, axis, code] : scroll_keys)
        if (key == pressed) {
            scroll_by(axis, {.wparam = code});
            return true;
        }
    return false;
}

void CvenCUBO::show_menu(Point point)
{
    Cmenu menu;
    for (int number = first_command; const Command& command : commands) {
        if (command.follows_a_line)
            menu.add_separator();
        menu.add_item(number++, translate(command.text), command.icon);
    }
    menu.track_popup(window(), window(), point);
}

int CvenCUBO::handle_message(EventMessage& event)
{
    switch (event.message) {
    case message::application:
        if (const Ccubo* given = event.record<Ccubo>(); !given)
            definition_ = {};
        else if (reload(*given) != 0)
            show_last_error(window());
        return 0;
    case message::paint:
        paint();
        return 0;
    case message::size:
        lay_out();
        return 0;
    case message::mouse_move:
        point_at(event.point);
        return 0;
    case message::mouse_leave:
        hide_whole_text();
        return 0;
    case message::left_down:
        hide_whole_text();
        press(event.point);
        return 0;
    case message::right_down:
        if (site.is_filled())
            show_menu(event.point);
        return 0;
    case message::horizontal_scroll:
    case message::vertical_scroll:
        scroll_by(event.message == message::vertical_scroll ? Axis::vertical : Axis::horizontal, event);
        return 0;
    case message::key_down:
        return take_key(event.wparam) ? 0 : tell_parent(event);
    case message::command:
        if (const int number = (event.wparam & 0xFFFF) - first_command;
            number >= 0 && number < std::ssize(commands))
            commands[number].run(site, window());
        return 0;
    case message::destroy:
        hide_whole_text();
        keep_arrangement(site, definition_);
        return 0;
    default:
        return default_processing(event);
    }
}

void register_controls(UpperRooms& rooms)
{
    rooms.cube = {make_control<CvenCUBO>, "a pivot table"};
    rooms.chart = chart::chart_type();
}

} // namespace cube
