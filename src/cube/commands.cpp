#include "cube/commands.hpp"

#include "canvas/images/image_file.hpp"
#include "core/files/path.hpp"
#include "core/files/standard_folders.hpp"
#include "core/settings/state.hpp"
#include "core/system/processes.hpp"
#include "cube/documents.hpp"
#include "forms/dialogs.hpp"
#include "forms/dialogs/dialog.hpp"

namespace cube {

using namespace core;
using namespace forms;

namespace {

struct FileKind {
    std::string_view key, name, title, filter;
};

constexpr std::string_view cube_filter = "Archivos Cubo (*.cube)|*.cube|";
constexpr FileKind imported{"cubo_importa_microcubo", "", "Lee Microcubo", cube_filter};
constexpr FileKind exported[] = {
    {"cubo_exporta_microcubo", "defecto.cube", "Exporta Microcubo", cube_filter},
    {"cubo_exporta_excel", "defecto.xls", "Exporta a Excel",
     "Archivos Excel (*.xls)|*.xls|Archivos Excel 2000 (*.xls)|*.xls|"},
    {"cubo_exporta_word", "defecto.doc", "Exporta a Word", "Archivos Word (*.doc)|*.doc|"},
    {"cubo_exporta_html", "defecto.htm", "Exporta a HTML", "Archivos HTML (*.htm)|*.htm|"},
    {"cubo_exporta_pdf", "defecto.pdf", "Exporta a PDF", "Archivos PDF (*.pdf)|*.pdf|"},
};

// Empty when cancelled.
std::string ask_for_file(const FileKind& kind, WindowRef owner)
{
    const bool reads = kind.name.empty();
    const FileQuestion question{.owner = owner,
                                .title = translate(kind.title),
                                .filter = std::string{kind.filter},
                                .comment =
                                    translate(reads ? "Introduzca el nombre del archivo que desea leer"
                                                    : "Introduzca el nombre del archivo que desea grabar"),
                                .folder = state_store().get(kind.key, temp_folder().value_or(""))};
    std::string path{kind.name};
    if ((reads ? choose_file_to_open(question, path) : choose_file_to_save(question, path)) != 0)
        return {};
    state_store().set(kind.key, path_folder(path));
    return path;
}

std::string picture_of(chart::Cchart* chart)
{
    chart::CvenCH* control = chart && chart->is_open() ? chart->control() : nullptr;
    Cdibdc sheet;
    if (!control || sheet.bitmap(control->w, control->h) != 0 || control->draw(sheet) != 0)
        return {};
    return canvas::encode_image(sheet.picture(), "jpg").value_or("");
}

int write_export(Export kind, const CubeSite& site, std::string_view path, chart::Cchart* chart)
{
    const Table table{site.view()};
    switch (kind) {
    case Export::microcube:
        return save_cube_file(site, path);
    case Export::excel:
        return write_workbook(table, path);
    case Export::word:
        return write_word_file(table, path, picture_of(chart));
    case Export::html:
        return write_html_file(table, path, picture_of(chart));
    default:
        return print_table(table, path);
    }
}

class PropertiesForm : public Cven {
public:
    void run(CubeSite& site, WindowRef owner)
    {
        const Pivot& shown = site.pivot();
        std::string layout = text_printf("1,TH,,,:m S,%s %d:E,,:m::30x\n1 %d:BCb0,%s,,:m\n1 SH,,,:m\n",
                                         label("Título"), +title, +totals, label("Totales"));
        for (int box = first_measure; const Measure& measure : shown.measures)
            if (const int own = box++; measure.kind != Measure::Kind::base_fact)
                layout += text_printf("1 %d:BCb0,%s\n", own, quote_caption(measure.name));
        if (create(owner_window(owner), "Pb1", "cubopro", layout + "1 SH,,,:m\n1,Tl0,,,:m 1000:PAC PCA") != 0)
            return;
        set_title(translate("Propiedades"));
        set_child_text(title, shown.title);
        set_child_check(totals, !shown.totals_off);
        for (int box = first_measure; const Measure& measure : shown.measures)
            set_child_check(box++, measure.visible);
        site_ = &site;
        run_modal();
    }

    int handle_event(EventMessage& event) override
    {
        if (event.message != message::value || (event.id != accept && event.id != cancel))
            return pass_on;
        if (event.id == accept)
            site_->change([&](Pivot& pivot) {
                pivot.title = get_child_text(title);
                pivot.totals_off = get_child_check(totals) == 0;
                for (int box = first_measure; Measure & measure : pivot.measures)
                    measure.visible = get_child_check(box++) != 0;
            });
        return answer_with(0);
    }

private:
    enum Id { title = 100, totals, accept = first_button, cancel, first_measure = 2000 };

    CubeSite* site_ = nullptr;
};

} // namespace

void export_cube(Export kind, const CubeSite& site, WindowRef owner, chart::Cchart* chart)
{
    const std::string path = ask_for_file(exported[static_cast<int>(kind)], owner);
    if (!path.empty() &&
        (write_export(kind, site, path, chart) != 0 || (kind != Export::microcube && shell_open(path) != 0)))
        show_last_error(owner);
}

void import_cube_microcube(CubeSite& site, WindowRef owner)
{
    if (const std::string path = ask_for_file(imported, owner);
        !path.empty() && load_cube_file(site, path) != 0)
        show_last_error(owner);
}

void print_cube(const CubeSite& site, WindowRef owner)
{
    if (print_table(Table{site.view()}) != 0)
        show_last_error(owner);
}

void show_properties(CubeSite& site, WindowRef owner)
{
    if (control_held() && shift_held())
        show_warning(owner, "Version", text_printf("Versión Cubo: %s", CubeSite::version_text()));
    else
        PropertiesForm{}.run(site, owner);
}

} // namespace cube
