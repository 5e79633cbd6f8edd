/*
 * Shows the result of a query as a surface or a flat chart, with boxes, a list of types and
 * buttons around it. The texts of layout_text build the children, init_controls fills them from
 * the chart's options, and load_data hands over the numbers; a change of mode repeats the three in
 * that order. The constructor shows the window without data, so its owner fills data and titles
 * and then calls load_data. A second, small window asks the user to wait.
 */
#include "chart/chart_window.hpp"

#include "core/error_record.hpp"
#include "core/files/path.hpp"
#include "core/settings/state.hpp"
#include "forms/dialogs.hpp"
#include "forms/dialogs/dialog.hpp"
#include "forms/viewer/view.hpp"

namespace chart {

using namespace core;
using namespace forms;

namespace {

// These must agree with the numbers written in layout_text, where 100, 200 to 203, 300, 310 and
// 1004 appear as plain digits.
enum Id {
    picture = 100,
    first_surface_box = 200,
    effect_box = 300,
    type_list = 310,
    copy = first_button,
    save,
    mode = 1004,
    close_button = 1006
};

constexpr int spacers[] = {1002, 1003, 1005};

constexpr std::pair<int, bool EngineOptions::*> boxes[] = {{first_surface_box, &EngineOptions::mesh},
                                                           {first_surface_box + 1, &EngineOptions::shading},
                                                           {first_surface_box + 2, &EngineOptions::contours},
                                                           {first_surface_box + 3, &EngineOptions::zones},
                                                           {effect_box, &EngineOptions::effect_3d}};

// The order is that of the numbers of FlatType, because take_options turns the selected row
// straight into a type.
const std::string type_names[flat_type_count] = {
    "PLOT",   "BAR",   "STACKING BAR", "AREA",         "HILO",  "HILO_OPEN_CLOSE",
    "CANDLE", "POLAR", "RADAR",        "FILLED RADAR", "BUBBLE"};

} // namespace

Cchart::Cchart()
    : shows_surface_(state_get_int("chart", "modo") == 0 && loaded_engines().surface)
{
    if (create({}, "O", "Cchart", layout_text()) != 0)
        return;
    set_title("Gráfico de la consulta");
    init_controls();
    show();
}

// Picks a surface, a flat chart, or a plain view when neither engine can be used. The picture has
// id 100 in all three, so the other methods find it alike. Without the surface engine an empty
// button takes the place of the one for the mode.
std::string Cchart::layout_text() const
{
    const std::string top =
        shows_surface_
            ? "1,TH 200:BCb0,'Tramado' 201:BCb0,'Sombreado' 202:BCb0,'Contornos' 203:BCb0,'Zonas'\n"
              "1 100:Um0g0,,,:m::16z\n"
        : loaded_engines().flat
            ? text_printf("1,TH 300:BCb0,'Efecto 3D' S 310:CL Sj2e1,%s,:m\n1 100:Um0g1,,,:m::16z\n",
                          label("Tipo de Gráfico"))
            : "1 100:GLb1,,,:m::16z\n";
    return top +
           text_printf(
               "1,THl0,,,:m 1000:B,%s:'¡30BAR1' B,%s:'¡?0BAR1' B,,,:0:0 B,,,:0:0 N 1004:%s B,,,:0:0 PC PA",
               label("A portapapeles"), label("Exporta"),
               loaded_engines().surface ? "BC,' ':'¡32CUBO'" : "B,,,:0:0");
}

// Is null when the picture is the plain view, so callers test it first.
CvenCH* Cchart::control()
{
    return get_child_interface<CvenCH>(picture);
}

void Cchart::init_controls()
{
    for (int spacer : spacers)
        enable_child(spacer, false);
    enable_child(mode, loaded_engines().surface);
    set_child_check(mode, shows_surface_);
    if (auto* view = get_child_interface<CvenGL>(picture))
        view->set_margins(10, 0);
    if (!control())
        return;
    for (const auto& [box, flag] : boxes)
        set_child_check(box, control()->options().*flag);
    set_list_items(type_list, type_names, static_cast<int>(control()->options().type));
}

void Cchart::take_options()
{
    EngineOptions options = control()->options();
    // The layout has the boxes of one mode. Flags whose box is not there keep the value they had.
    for (const auto& [box, flag] : boxes)
        if (find_by_id(box))
            options.*flag = get_child_check(box) != 0;
    // Without a selection the first type is taken.
    if (find_by_id(type_list))
        options.type = FlatType{std::max(get_list_selection(type_list), 0)};
    control()->set_options(options);
}

void Cchart::load_data()
{
    const bool names_axes = shows_surface_ || !control();
    // The title is made afresh from titles on each call, so changing the mode again and again does
    // not pile up suffixes. In a flat chart "Ventas" with a z title of "Zona" reads "Ventas -
    // Zona", and "Zona" alone if there is no title.
    data.options.title = titles.title;
    if (!shows_surface_ && !titles.z.empty()) // a surface has an axis for it
        data.options.title += (titles.title.empty() ? "" : " - ") + titles.z;
    data.options.x_title = names_axes ? titles.x : "";
    data.options.y_title = names_axes ? titles.y : "";
    data.options.z_title = titles.z;
    // The plain view gets just its extents here; its chart is drawn when handle_event hears from
    // the picture.
    if (control())
        control()->draw_data(data);
    else if (auto* view = get_child_interface<CvenGL>(picture))
        view->set_extents({0, 0, 1.0 * find_by_id(picture)->w, 1.0 * find_by_id(picture)->h});
}

int Cchart::save_image(std::string_view path)
{
    return control() ? control()->save_image(path) : error_text(translate("No se pudo crear el gráfico"));
}

void Cchart::save_as()
{
    const std::string path = ask_for_image_file(window());
    if (path.empty())
        return;
    // The folder is stored before saving, so the next question opens there even if this save
    // fails.
    state_store().set("chart_graba", path_folder(path));
    if (save_image(path) != 0)
        show_last_error(window());
}

int Cchart::handle_event(EventMessage& event)
{
    // Ctrl+C acts as the copy button; otherwise the id of the child whose value changed decides.
    const int pressed = event.is_key_down('C') && control_held() ? copy
                        : event.message == message::value        ? event.id
                                                                 : 0;
    if (pressed == close_button) {
        close();
        // Returns at once, so that nothing below works on a window being closed.
        return handled;
    }
    if (pressed == mode) {
        shows_surface_ = !shows_surface_;
        // The rebuilt children start without options or data, so both steps must follow the new
        // layout.
        rebuild_container(content_id, layout_text());
        init_controls();
        load_data();
    } else if (pressed == save) {
        save_as();
    } else if (pressed == copy && control() && control()->copy_to_clipboard() != 0) {
        show_last_error(window());
    } else if (pressed >= first_surface_box && pressed <= type_list && control()) {
        // The range takes in the boxes of both modes and the list of types.
        take_options();
    } else if (auto* view = pressed == picture ? get_child_interface<CvenGL>(picture) : nullptr) {
        data.draw(view->dc(), get_child_hwnd(picture)->client_area());
    }
    return pass_on;
}

Ccargando::Ccargando()
{
    if (create({}, "Ob3", "Ccargando",
               text_printf("1,TH,,:m:m,:m:m 10:SB,'¡50BAR1',18,18 S,%s,:m",
                           label("Se está realizando la consulta.\nPor favor, espere un momento..."))) != 0)
        return;
    set_title(translate("Realizando la consulta..."));
    clock_.emplace(*this, 10).start();
    show();
    // Paints the window now, since the caller may be busy with the query before messages are
    // handled again.
    pump_paint_messages();
}

} // namespace chart
