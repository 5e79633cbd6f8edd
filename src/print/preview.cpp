#include "print/preview.hpp"

#include "core/error_record.hpp"
#include "core/settings/state.hpp"
#include "core/system/help.hpp"
#include "core/system/library_environment.hpp"
#include "core/text/collation.hpp"
#include "core/user_interface.hpp"
#include "forms/dialogs.hpp"
#include "forms/dialogs/dialog.hpp"
#include "forms/menu.hpp"
#include "forms/viewer/view.hpp"

#include <utility>

namespace print {

using namespace forms;
using core::text_printf;
using core::translate;

namespace {

enum : int { view_id = 200 };
enum : int { fit_window = 900, fit_height, fit_width, real_size, first_page, last_page };
enum : int {
    next_page = 1000,
    previous_page,
    copy_page,
    export_button,
    print_button,
    limits_box,
    close_button,
    help_button
};
enum : int { export_arrow = 1100, print_arrow = 1105 };
enum : int { save_page = 2001, mail_viewer = 2002, save_viewer = 2022, save_pdf = 2041, mail_pdf = 2043 };
enum : int { print_page = 3000, print_one_by_one, print_all };

constexpr int export_offset = 1000; // from an export to its item of the menu
constexpr int most_page_files = 5000;
constexpr Point below_the_corner{0, 20}; // of a button, for its menu

std::string layout()
{
    auto tool = [](std::string_view icon, std::string_view tip) {
        return text_printf(":'%s':%s", icon, label(tip));
    };
    return text_printf(
        "1  200:GLb3,,:::640,:::400\n"
        "1  SH,,,:m\n"
        "1,Tl0,,:m:m,:m:m 900:BR,%s BR,%s BR,%s BR,%s N,,m B,%s B,%s N,,m 1000:PSIG PANT PBANC "
        "1920:T N,,m 1925:T 1005:BC,%s:¡10DIBU PC PA\n"
        "1920  1003:Bb5,%s:'¡?0BAR1' 1100:Bb6f0,%s,14,:0:0\n"
        "1925  1004:Bb5,%s:'¡:0BAR1' 1105:Bb6f0,%s,14,:0:0",
        tool("¡01DIBU", "Ajusta a la ventana"), tool("¡11DIBU", "Ajusta en vertical"),
        tool("¡21DIBU", "Ajusta en horizontal"), tool("¡31DIBU", "Ajusta al 100%"),
        tool("¡H0BAR2", "Ir a la primera página"), tool("¡I0BAR2", "Ir a la última página"), label("Límites"),
        label("Exporta"), tool("|IDB_ORDERED", "Seleccionar modo exportación"), label("Imprime"),
        tool("|IDB_ORDERED", "Seleccionar modo impresión"));
}

} // namespace

void Cimppre::add_page(const drawing::Cdibemf& page)
{
    newest_.copy_from(page);
    if (pages_.add(page) != 0)
        pages_on_disk_ = false;
    if (at_the_end_.value_or(Export::none) == Export::none)
        pages_.keep_only_newest(most_page_files);
}

Cimppre::Answer Cimppre::presenta(Report report)
{
    has_ended_ = report == Report::ended;
    if (at_the_end_ && !has_ended_)
        return Answer::go_on;
    const SavedAnswer before;
    if (!other_forms_ && open_window() != 0)
        return Answer::failed;
    if (!is_open())
        return Answer::closed;
    go_to(pages_.count());
    if (at_the_end_)
        make_export(*std::exchange(at_the_end_, std::nullopt));
    const int answer = wait_with_messages(window(), WhenAnswered::stay_open);
    if (answer != 0) // else the wait cursor stays while the next page is made
        this_desktop().set_cursor(Cursor::arrow);
    return answer == 0 ? Answer::go_on : Answer::closed;
}

int Cimppre::open_window()
{
    if (core::no_window_mode() || create({}, "Om0", "pagpre", layout()) != 0 ||
        !get_child_interface<DrawingView>(view_id))
        return core::error_text(translate("No se puede abrir la presentación preliminar"));
    this_desktop().set_cursor(Cursor::wait);
    get_child_interface<DrawingView>(view_id)->set_extents(
        drawing::world_rect_of(job_.page()), DrawingView::RealSize::none, DrawingView::Start::whole);
    show();
    const int mode =
        fit_window + std::clamp(core::state_get_int("imprime", "modo"), 0, real_size - fit_window);
    set_child_check(mode, 1);
    zoom(mode);
    other_forms_.emplace(window());
    return 0;
}

int Cimppre::handle_event(EventMessage& event)
{
    if (event.message != message::value)
        return pass_on;
    if (event.id == export_button || event.id == export_arrow)
        show_export_menu(event.point == Point{} ? below_the_corner : event.point);
    else
        run_command(event.id);
    return handled;
}

void Cimppre::run_command(int id)
{
    switch (id) {
    case view_id:
        return paint_page();
    case fit_window:
    case fit_height:
    case fit_width:
    case real_size:
        core::state_set_int("imprime", "modo", id - fit_window);
        return zoom(id);
    case first_page:
        return go_to(1);
    case previous_page:
        return go_to(std::max(1, shown_ - 1));
    case next_page:
        if (shown_ < pages_.count())
            go_to(shown_ + 1);
        else if (!has_ended_)
            answer_with(0);
        return;
    case last_page:
        return has_ended_ ? go_to(pages_.count()) : run_to_the_end(Export::none);
    case copy_page:
        return show_failure(page_.to_clipboard());
    case print_button:
    case print_arrow:
        return show_print_menu();
    case limits_box:
        return find_by_id(view_id)->invalidate();
    case close_button:
        answer_with(modal_answer::closed);
        return;
    case help_button:
        return core::show_help("taliro/imppre.htm");
    case save_page:
        return export_page_emf();
    case mail_viewer:
    case save_viewer:
    case save_pdf:
    case mail_pdf:
        return run_to_the_end(Export{id - export_offset});
    case print_one_by_one:
        return run_to_the_end(Export::print_one_by_one);
    case print_all:
        return run_to_the_end(Export::print_all);
    case print_page:
        return show_failure(Cimpresora{job_.configuration_name}.print_emf_page(page_));
    }
}

void Cimppre::go_to(int number)
{
    drawing::Cdibemf stored;
    if (number == pages_.count() || pages_.load(number, stored) == 0) {
        page_.copy_from(number == pages_.count() ? newest_ : stored);
        shown_ = number;
    } else {
        show_warning(window(), translate("Aviso"), std::string{core::last_error().message});
    }
    update_caption();
    find_by_id(view_id)->invalidate();
}

void Cimppre::run_to_the_end(Export then)
{
    if (has_ended_)
        return make_export(then);
    at_the_end_ = then;
    answer_with(0);
}

void Cimppre::make_export(Export what)
{
    show_failure(export_pages(what, pages_, job_, mail_recipients()));
}

void Cimppre::export_page_emf()
{
    std::string path = "defecto.emf";
    const std::string title = translate("Exporta") + (shift_held() ? " 90º" : ""); // the file is the same
    if (choose_file_to_save({.owner = window(), .title = title, .filter = "Windows Metafile (*.emf)|*.emf|"},
                            path) == 0)
        show_failure(page_.save(path));
}

void Cimppre::show_export_menu(Point in_button)
{
    constexpr std::string_view pdf_icon = "¡¡12011616ARCHIVOS";
    Cmenu menu;
    menu.add_item(mail_viewer, translate("Enviar a destinatarios de correo (.exe)"), "¡G4ICONOS16");
    menu.add_item(save_viewer, translate("Grabar como archivo ejecutable (.exe)", "..."), "¡>0BAR1");
    menu.add_item(save_page, translate("Grabar página actual como archivo metafile (.emf)", "..."),
                  "¡>0BAR1");
    menu.add_item(save_pdf, translate("Exportar a PDF (.pdf)", "..."), pdf_icon);
    menu.add_item(mail_pdf, translate("Exportar a PDF (.pdf) y enviar por correo", "..."), pdf_icon);
    run_menu(menu, export_button, in_button);
}

void Cimppre::show_print_menu()
{
    Cmenu menu;
    menu.add_item(print_page, translate("Imprimir página actual", "..."), "¡90BAR1");
    if (!core::same_in_any_case(core::library_environment().program_name, "KESTRIMO"))
        menu.add_item(print_one_by_one, translate("Imprimir todas las páginas (una a una)", "..."),
                      "¡:0BAR1");
    menu.add_item(print_all, translate("Imprimir todas las páginas", "..."), "¡<0BAR1");
    run_menu(menu, print_button, below_the_corner);
}

void Cimppre::run_menu(const Cmenu& menu, int button, Point in_button)
{
    run_command(menu.choose(*get_child_hwnd(button), in_button));
}

void Cimppre::zoom(int mode)
{
    DrawingView& view = *get_child_interface<DrawingView>(view_id);
    if (mode == real_size) {
        const double factor = job_.device().dots_per_inch / canvas::screen_device.dots_per_inch;
        view.zoom_to({0, 0, view.client_rect().width() * factor, view.client_rect().height() * factor});
    } else {
        view.fit(mode == fit_height  ? DrawingView::full_height
                 : mode == fit_width ? DrawingView::full_width
                                     : DrawingView::whole);
    }
    find_by_id(view_id)->invalidate();
}

void Cimppre::update_caption()
{
    const std::string& title = job_.document_title;
    set_title(text_printf("%s (%s %d)%s%s", translate("Imprime - Preliminar"), translate("Página"), shown_,
                          title.empty() ? "" : "  - ", title));
    for (int button : {int{next_page}, int{last_page}})
        enable_child(button, shown_ < pages_.count() || !has_ended_);
    for (int button : {int{previous_page}, int{first_page}})
        enable_child(button, shown_ > 1 && pages_on_disk_);
}

void Cimppre::paint_page()
{
    DrawingView& view = *get_child_interface<DrawingView>(view_id);
    canvas::Canvas* screen = view.dc().canvas();
    if (!screen || page_.empty())
        return;
    auto on_screen = [&](Rect area) {
        return view.to_device_rect(drawing::world_rect_of(area)).normalised();
    };
    page_.play(*screen, on_screen(job_.page()));
    screen->shape({.box = on_screen(job_.page())}, {}, canvas::no_brush);
    if (get_child_check(limits_box) != 0)
        screen->shape({.box = on_screen(job_.printable())},
                      {canvas::PenStyle::dot, 1, canvas::rgb(255, 0, 0)}, canvas::no_brush);
}

void Cimppre::show_failure(int result)
{
    if (result != 0)
        show_last_error(window());
}

} // namespace print
