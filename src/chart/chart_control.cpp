/*
 * Shows a chart inside a window control and lets the user change how it is drawn by menu and
 * keyboard. Data enters through draw_data and goes to the engine, while a copy stays here for the
 * label of the point under the mouse. Changes of options pass through set_options, which also
 * drops that point and asks for a repaint. The screen, the clipboard and image files share one
 * routine, draw, so they show the same picture; the label is added by paint alone. Options are
 * read in the constructor and written back when the window is destroyed.
 */
#include "chart/chart_control.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/path.hpp"
#include "core/files/standard_folders.hpp"
#include "core/settings/state.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"
#include "drawing/picture_file.hpp"
#include "drawing/text_measures.hpp"
#include "forms/backgrounds.hpp"
#include "forms/dialogs.hpp"
#include "forms/layout/options.hpp"
#include "forms/menu.hpp"
#include "forms/utilities.hpp"

namespace chart {

using namespace core;
using namespace forms;

namespace {

// The types take the commands from first_type on, one for each number below flat_type_count. That
// range must stay clear of the switches, which use 25000 and 25100 to 25103.
enum Command { type_menu = 25001, copy, save, first_type = 25010 };

// One row holds all that a switch needs: loading, saving, the menu, the commands and the Ctrl keys
// loop over this table, so a new row works in all of them. The flag of_flat limits the menu and
// the keys to one kind of engine; settings are read and written for both kinds.
constexpr struct Switch {
    bool EngineOptions::*flag;
    bool of_flat;
    int command;
    char key;
    std::string_view setting, text;
} switches[] = {
    {&EngineOptions::effect_3d, true, 25000, '3', "_efecto3d", "Efecto 3d"},
    {&EngineOptions::mesh, false, 25100, 'T', "_tramado", "Tramado"},
    {&EngineOptions::shading, false, 25101, 'S', "_sombreado", "Sombreado"},
    {&EngineOptions::contours, false, 25102, 'N', "_contornos", "Contornos"},
    {&EngineOptions::zones, false, 25103, 'O', "_zonas", "Zonas"},
};

// The menu offers these alone. Another type can still come from the settings or from set_options,
// and then no entry has the mark.
constexpr std::pair<FlatType, std::string_view> types_on_offer[] = {
    {FlatType::plot, "Línea de puntos"},
    {FlatType::bar, "Barras"},
    {FlatType::stacking_bar, "Barras apiladas"},
    {FlatType::area, "Areas"},
    {FlatType::polar, "Polar"},
    {FlatType::radar, "Radar"},
    {FlatType::filled_radar, "Radar relleno"}};

constexpr std::string_view section = "venCH";
constexpr Colour label_colour = 0xC4FFFF;

// Gives 0 for a usable name, and otherwise the result of error_text, which the callers compare
// with 0.
int check_image_type(std::string_view path)
{
    return text_in_list(path_extension(path), {"bmp", "wmf", "emf", "jpg", "png"})
               ? 0
               : error_text(translate("Tipo de fichero incorrecto"));
}

// Asked at each drawing, so a change of the setting shows at the next one. With an empty name or a
// file that is not there, draw falls back to a plain fill.
bool has_texture()
{
    const std::string name = state_get("estado", "fondo_textura", "fondo_naranjasuave");
    return !name.empty() && file_exists(graphics_path(name, "bmp"));
}

constexpr OptionLetter letters[] = {
    {'g', 0, 0, 0, 1, "flat, in place of one in space"},
    {'m', 1, 1, 0, 1, "has a menu"},
};

} // namespace

// Members are initialised in the order of their declaration, so is_flat_ must stay declared before
// engine_, which is chosen by it.
CvenCH::CvenCH(Cvencon& parent, int id, std::string_view options, std::string_view)
    : Cveni(parent, id, 'U')
    , is_flat_(OptionReader{letters, options}('g'))
    , has_menu_(OptionReader{letters, options}('m'))
    , settings_name_(get_name())
    , engine_(is_flat_ ? make_flat_engine() : make_surface_engine())
{
    create_window();
    // A switch that was never stored starts as on, by the default of 1.
    for (const Switch& one : switches)
        engine_->options.*one.flag =
            state_get_int(section, settings_name_ + std::string{one.setting}, 1) != 0;
    // The stored number is forced into the range of the types before the cast: -3 becomes 0, and
    // one too large becomes the last type.
    engine_->options.type =
        FlatType{std::clamp(state_get_int(section, settings_name_ + "_tipo2d", 1), 0, flat_type_count - 1)};
}

// The keys begin with the control's name, so a control named "ventas" keeps "ventas_tramado" and
// "ventas_tipo2d", apart from those of other charts.
void CvenCH::write_settings() const
{
    for (const Switch& one : switches)
        state_set_int(section, settings_name_ + std::string{one.setting}, options().*one.flag);
    state_set_int(section, settings_name_ + "_tipo2d", static_cast<int>(options().type));
}

void CvenCH::measure()
{
    set_inner_size(-1, -1);
}

// Handing the options back to set_options changes none of them. It is done for the rest of that
// method: the point under the mouse holds indices into the old data and must go before value_label
// uses them on the new.
void CvenCH::draw_data(const Cdibgrf& data)
{
    data_ = data;
    engine_->set_data(data);
    set_options(options());
}

void CvenCH::set_options(const EngineOptions& options)
{
    engine_->options = options;
    pointed_at_.reset();
    invalidate();
}

// The size is that of the window's client area whatever the context is, so a bitmap or a recording
// must be made for that size.
int CvenCH::draw(Cdibdc& context)
{
    const Rect area = window().client_area();
    if (has_texture())
        paint_control_background(0, window(), context, area);
    else
        context.fill(area, plot_colour);
    return engine_->draw(context, area);
}

int CvenCH::copy_to_clipboard()
{
    // The chart is drawn twice, into a bitmap and into a metafile. The conditions run from left to
    // right and stop at the first failure, so the recording is closed before its bits are read and
    // a failure leaves the clipboard as it was.
    const Size size = window().client_area().size();
    Cdibdc pixels, recording;
    if (pixels.bitmap(size.width, size.height) != 0 || draw(pixels) != 0 || recording.emf() != 0 ||
        draw(recording) != 0 || recording.cierra() != 0)
        return -1;
    clipboard_put({.bitmap = pixels.picture(), .emf = recording.metafile.bits()});
    return 0;
}

int CvenCH::save_image(std::string_view path)
{
    if (check_image_type(path) != 0)
        return -1;
    return drawing::save_picture(path, window().client_area().size(),
                                 [&](Cdibdc& context) { return draw(context); });
}

// Gives "[series] category: value" with two decimals, or nothing without a point. The indices are
// not checked here, so pointed_at_ must fit data_.
std::string CvenCH::value_label() const
{
    if (!pointed_at_)
        return {};
    const ChartSeries& series = data_.series[pointed_at_->series];
    return text_printf("[%s] %s: %s", series.name, data_.categories[pointed_at_->point],
                       double_to_text_grouped(series.values[pointed_at_->point], 2));
}

void CvenCH::paint()
{
    Cdibdc context{window()};
    draw(context);
    // The engine may have no place for the point, and then the chart stays without a label.
    const std::optional<Point> anchor = pointed_at_ ? engine_->unpick(*pointed_at_) : std::nullopt;
    if (!anchor)
        return;
    context.font = drawing::Cdibfon{"-11,0,0,0,400,0,0,0,0,0,0,0,0,Arial"};
    const int room = window().client_area().right;
    const std::string text = text_fit_width(context, value_label(), room - 8);
    const Size size = text_extent(context, text);
    // The label starts at the point and sits above it, but is pushed back inside the control. With
    // a room of 300, a text 100 wide and a point at 250, the left edge is 195. With the point at a
    // height of 10 and a text 14 high, -12 becomes 3. The spare pixels leave place for the border
    // added below.
    const Rect box = Rect::at(
        {std::max(4, std::min(anchor->x, room - size.width - 5)), std::max(3, anchor->y - size.height - 8)},
        size);
    context.pen.libera();
    draw_bar(context, box.grown(3, 2), label_colour);
    context.text(box.left, box.top, text);
}

void CvenCH::point_at(std::optional<DataPoint> point)
{
    // The exchange gives back the former point, so moving the mouse within the same point causes
    // no repaint.
    if (std::exchange(pointed_at_, point) != point)
        invalidate();
}

void CvenCH::show_menu(Point point)
{
    Cmenu menu;
    for (const Switch& one : switches)
        if (one.of_flat == is_flat_)
            menu.add_item(one.command, translate(one.text), options().*one.flag ? "¡60BAR3" : "¡61BAR3");
    if (is_flat_) {
        Cmenu& types = menu.add_submenu(type_menu, translate("Tipo de gráfico..."));
        for (const auto& [type, text] : types_on_offer)
            types.add_item(first_type + static_cast<int>(type), translate(text),
                           type == options().type ? "¡70BAR3" : "");
    }
    menu.add_separator();
    menu.add_item(copy, translate("Copia a portapapeles"), "¡30BAR1");
    menu.add_item(save, translate("Exporta..."), "¡?0BAR1");
    menu.track_popup(window(), window(), point);
}

// Works on a copy of the options and applies it at the end. A command that is neither a switch nor
// a type, such as copy or 0, changes no option but still passes through set_options.
void CvenCH::run_command(int command)
{
    EngineOptions changed = options();
    if (const Switch* one = std::ranges::find(switches, command, &Switch::command); one != std::end(switches))
        changed.*one->flag = !(changed.*one->flag);
    if (command >= first_type && command < first_type + flat_type_count)
        changed.type = FlatType{command - first_type};
    set_options(changed);
    // The path stays empty for other commands and for a cancelled question, and an empty path
    // skips the saving.
    const std::string path = command == save ? ask_for_image_file(window()) : "";
    if ((command == copy && copy_to_clipboard() != 0) || (!path.empty() && save_image(path) != 0))
        show_last_error(window());
}

int CvenCH::handle_message(EventMessage& event)
{
    switch (event.message) {
    case message::application:
        if (const Cdibgrf* data = event.record<Cdibgrf>())
            draw_data(*data);
        return 0;
    case message::paint:
        paint();
        return 0;
    case message::size:
        invalidate();
        return 0;
    case message::destroy:
        write_settings();
        return 0;
    case message::left_down:
        // The shortcuts below need the keyboard focus, which a click brings here.
        window().set_focus();
        return 0;
    case message::mouse_move:
    case message::mouse_leave:
        // Leaving the control, or moving over it while its top window is not the active one,
        // counts as pointing at nothing, which removes the label.
        point_at(event.message == message::mouse_move && this_desktop().active() == &window().top()
                     ? engine_->pick(event.point)
                     : std::nullopt);
        return 1;
    case message::right_up:
        if (has_menu_ && !(event.wparam & window::mouse::left))
            show_menu(event.point);
        return 0;
    case message::command:
        run_command(event.wparam & 0xFFFF);
        return 1;
    case message::key_down:
        // Without Ctrl the key is passed to the parent, since the control uses none by itself.
        if (!control_held())
            return tell_parent(event);
        for (const Switch& one : switches)
            if (one.key == event.wparam && one.of_flat == is_flat_)
                run_command(one.command);
        // Runs after the loop for any key held with Ctrl. No switch uses C or E, so after a switch
        // this is command 0.
        run_command(event.wparam == 'C' ? copy : event.wparam == 'E' ? save : 0);
        return 0;
    default:
        return default_processing(event);
    }
}

std::string ask_for_image_file(WindowRef owner)
{
    // The question opens in the folder that Cchart::save_as stored last, or else in the temporary
    // one.
    const FileQuestion question{.owner = owner,
                                .title = translate("Indique el nombre del fichero"),
                                .filter = "Windows Bitmap (BMP)|*.bmp|Meta archivo de Windows "
                                          "(WMF)|*.wmf|Meta archivo mejorado (EMF)|*.emf|"
                                          "Imágenes JPEG (JPG)|*.jpg|Imágenes PNG (PNG)|*.png|",
                                .folder = state_store().get("chart_graba", temp_folder().value_or(""))};
    // The error is shown in the step of the loop, so it appears after a wrong extension and before
    // the next question, but not when the user cancels.
    for (std::string path; choose_file_to_save(question, path) == 0; show_last_error(owner))
        if (check_image_type(path) == 0)
            return path;
    return {};
}

ControlType chart_type()
{
    return {make_control<CvenCH>, "a chart", letters};
}

} // namespace chart
