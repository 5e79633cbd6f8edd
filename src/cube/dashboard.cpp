/*
 * Opens a window around a cube control, or with a file name fills a cube and saves it without one.
 * The buttons and keys of the window end in press(), the chart functions or the saved views, and
 * these work on the control's CubeSite, which holds the state they share. When the control reports
 * a change, an open chart is built again from the current view. Views are kept as files whose
 * names begin with that of the cube's script, which is how the right ones are found again.
 */
#include "cube/dashboard.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/folder.hpp"
#include "core/files/path.hpp"
#include "core/files/standard_folders.hpp"
#include "core/system/library_environment.hpp"
#include "core/text/collation.hpp"
#include "cube/commands.hpp"
#include "cube/cube_control.hpp"
#include "forms/dialogs.hpp"
#include "forms/dialogs/dialog.hpp"
#include "forms/menu.hpp"

#include <cmath>

namespace cube {

using namespace core;
using namespace forms;

namespace {

// The order has to agree with the numbers in layout(): printer goes with 1000, word with 1004,
// transpose with 1008 and save_view with 1015, and the buttons between count up by one. A button
// put in the middle shifts those after it, and also the range that open() disables after a
// failure.
enum Id {
    printer = first_button,
    export_microcube,
    import_microcube,
    excel,
    word,
    html,
    close_button,
    help,
    transpose,
    expand,
    collapse,
    tree_mode,
    first_spacer,
    pdf,
    chart_button,
    save_view,
    find_view,
    second_spacer,
    properties,
    first_found_view = 12100,
    other_view = 12200
};

// The captions fill the places in the order of the text, which starts with the transpose button
// and not with the printer. The id 700 is dashboard_cube, by which open() finds the control.
std::string layout()
{
    return text_printf(
        "1 700:CUBO,,:::640,:m::400\n"
        "1 SH,,,:m\n"
        "1,Tl0,,,:m 1008:B,' ':'¡10CUBO':%s B,' ':'¡20CUBO':%s B,' ':'¡30CUBO':%s B,' ':'¡H0BAR1':%s "
        "B,,-4,:0:0 "
        "B,%s:'¡¡12011616ARCHIVOS',-4 B,%s:'¡41CUBO',-4 N,,m 1015:B,%s:'¡42CUBO',-4 B,%s:'¡52CUBO',-4 "
        "B,,-4,:0:0 "
        "B,%s:'¡=2BAR3',-4\n"
        "1,Tl0,,,:0 1000:B,%s:'¡11Discos' B,%s:'¡?0BAR1' B,%s:'¡@0BAR1' B,%s:'¡¡01001616ARCHIVOS' N,,m "
        "1004:B,%s:'¡¡00001616ARCHIVOS' B,%s:'¡01Discos' PC PA",
        label("Transpone"), label("Expande"), label("Contrae"), label("Modo árbol"), label("PDF"),
        label("Gráfico"), label("Guarda Vista..."), label("Lee Vista..."), label("Propiedades"),
        label("Impresora"), label("Exporta..."), label("Importa..."), label("Excel..."), label("Word"),
        label("HTM Archivo"));
}

// A placement holds indexes into the pivot's dimensions. Null when the axis has none, which the
// callers have to test.
const Dimension* first_dimension(const Pivot& pivot, Orientation axis)
{
    const std::vector<int>& placed = pivot.placements[axis].dimensions;
    return placed.empty() ? nullptr : &pivot.dimensions[placed[0]];
}

// Reads a category for each value, so a series may not have more values than there are categories.
// build_chart_series() gives both the same length.
std::string series_dump(const chart::Cdibgrf& data)
{
    std::string dump;
    for (int i = 0; const chart::ChartSeries& series : data.series) {
        dump += text_printf("Serie de %s\n", series.name);
        for (int j = 0; j < std::ssize(series.values); ++j)
            dump += text_printf("i %03d, j %03d (%s) -> %f\n", i, j, data.categories[j], series.values[j]);
        dump += "\n\n";
        ++i;
    }
    return dump;
}

// Empty without a program folder.
std::string views_folder()
{
    const std::string& folder = library_environment().program_folder;
    return folder.empty() ? "" : path_inside(folder, "OLAP");
}

class Cvencub : public Cven {
public:
    // The window is shown before the cube is loaded, because reload() works behind the wait form
    // only when it is in view. A failed load answers -1 but leaves the window open with its error.
    int open(Ccubo definition)
    {
        if (create({}, "O", "vencub", layout()) != 0)
            return -1;
        cube_ = get_child_interface<CvenCUBO>(dashboard_cube);
        if (!cube_) {
            close();
            return error_text(translate("Componente no instalado"));
        }
        set_title(text_printf("%s - %s", translate("Cuadro de mando"), definition.report_title));
        enable_child(first_spacer, false);
        enable_child(second_spacer, false);
        show();
        // view_prefix() takes the names of saved views from script_file, so a cube that comes from
        // a file lends them its own name. This has to be settled before the definition is moved
        // into the control.
        if (!definition.cube_file.empty())
            definition.script_file = definition.cube_file;

        const bool fails = cube_->reload(std::move(definition)) != 0;
        // After a failed load the buttons from printer to save_view go dead, except for close and
        // help. Those beyond that range, find_view and properties, are left as they are.
        for (int button = printer; fails && button <= save_view; ++button)
            enable_child(button, button == close_button || button == help);
        if (fails)
            show_last_error(window());
        // Asked only now, since the window may be gone once the error has been shown. The guard is
        // let go when the window is destroyed, so one taken after that would stay.
        if (is_open())
            others_.emplace(window());
        return fails ? -1 : 0;
    }

    int handle_event(EventMessage& event) override
    {
        // Without the test for an open chart, each change of the cube would bring one up.
        if (event.id == dashboard_cube && event.is_command(forms::notification::cube_changed) && has_chart())
            update_cube_chart();
        else if (event.is_key_down('A') && control_held())
            show_cube_chart();
        else if (event.is_key_down('S') && control_held() && cube_->site.is_filled())
            press(save_view);
        else if (event.message == message::value)
            press(event.id);
        else
            return pass_on;
        return handled;
    }

protected:
    int handle_message(EventMessage& event) override
    {
        // The guard ends before the base class handles the destruction. The chart is closed by
        // hand because the desktop shares its ownership, so that dropping chart_ would not be
        // enough.
        if (event.message == message::destroy) {
            others_.reset();
            if (chart_)
                chart_->close();
        }
        return Cven::handle_message(event);
    }

private:
    void press(int button)
    {
        constexpr std::pair<int, Export> exports[] = {{export_microcube, Export::microcube},
                                                      {excel, Export::excel},
                                                      {word, Export::word},
                                                      {html, Export::html},
                                                      {pdf, Export::pdf}};
        CubeSite& site = cube_->site;
        // The exports differ only in their kind and are looked up first; the other buttons fall to
        // the switch. The chart is null as long as none has been opened.
        for (const auto& [own, kind] : exports)
            if (own == button)
                return export_cube(kind, site, window(), chart_.get());
        switch (button) {
        case printer:
            return print_cube(site, window());
        case import_microcube:
            return import_cube_microcube(site, window());
        case close_button:
            return close();
        case transpose:
            return site.transpose();
        case expand:
            return site.expand_all();
        case collapse:
            return site.collapse_all();
        case tree_mode:
            return site.toggle_tree_mode();
        case chart_button:
            return update_cube_chart();
        case properties:
            return show_properties(site, window());
        case save_view:
        case find_view:
            // Both answer 1 when the user cancels and a negative number on failure, so only a
            // failure brings up a message.
            if ((button == save_view ? save_cube_configuration() : find_cube_configuration()) < 0)
                show_last_error(window());
        }
    }

    bool has_chart() const { return chart_ && chart_->is_open(); }

    void show_cube_chart()
    {
        if (has_chart())
            return this_desktop().activate(&chart_->window());
        // A chart that the user has closed isn't opened again but replaced by a new one.
        chart_ = std::make_shared<chart::Cchart>();
        this_desktop().keep_with(chart_->window(), chart_);
    }

    void update_cube_chart()
    {
        if (!has_chart())
            show_cube_chart();
        const PivotView& view = cube_->site.view();
        auto name_of = [&](Orientation axis) {
            const Dimension* dimension = first_dimension(view.pivot(), axis);
            return dimension ? dimension->name : "";
        };
        // Data and titles are both set before load_data() is called. A title stays blank where an
        // axis has no dimension or no measure is shown.
        chart_->data = build_chart_series(view);
        chart_->titles = {cube_->definition().report_title, name_of(view.pivot().of_columns()),
                          name_of(view.pivot().of_rows()),
                          view.measures().empty() ? "" : view.pivot().measures[view.measures()[0]].name};
        chart_->load_data();
        const Cerror_mute quiet; // only a record of what was charted
        file_write(temp_path("Series.txt"), series_dump(chart_->data));
    }

    // Saved views are called "script@name.cnfcube".
    std::string view_prefix() const { return path_file_name(cube_->definition().script_file, false) + "@"; }

    // Empty when cancelled.
    std::string ask_for_view(bool to_save)
    {
        auto path_of_view = [this](std::string_view path, int = 0) {
            std::string name = path_file_name(path);
            name.erase(0, name.find('@') + 1);
            return path_inside(path_folder(path),
                               view_prefix() + name +
                                   (same_in_any_case(path_extension(name), "cnfcube") ? "" : ".cnfcube"));
        };
        const FileQuestion question{
            .owner = window(),
            .title = translate("Configuración"),
            .filter = text_printf("%s (.cnfcube)|%s*.cnfcube|", translate("Ficheros de configuración OLAP"),
                                  view_prefix()),
            .comment =
                translate(to_save ? "Indique el nombre del fichero en que desea guardar esta configuración"
                                  : "Indique el nombre del fichero que contiene la configuración deseada"),
            .folder = views_folder(),
            .complete = path_of_view};
        std::string path;
        if ((to_save ? choose_file_to_save(question, path) : choose_file_to_open(question, path)) != 0)
            return {};
        return path_of_view(path);
    }

    int save_cube_configuration()
    {
        if (const std::string folder = views_folder(); !folder.empty()) {
            const Cerror_mute quiet; // the user may choose another folder
            folder_create(folder);
        }
        const std::string path = ask_for_view(true);
        return path.empty() ? 1 : serialize_cube_configuration(cube_->site, path);
    }

    int find_cube_configuration()
    {
        std::vector<std::string> found;
        if (const std::string folder = views_folder(); !folder.empty())
            found = file_list(path_inside(folder, view_prefix() + "*.cnfcube"), ListForm::whole_path);
        // Leaves at most 100 views, the room between 12100 and 12200, so that no found view gets
        // the number of other_view.
        found.resize(std::min<std::size_t>(found.size(), other_view - first_found_view));
        Cmenu menu;
        // Numbers follow the order of the list, which lets the choice be turned back into an
        // index. The caption is what stands after the last '@', without the extension.
        for (int item = first_found_view; const std::string& path : found)
            menu.add_item(item++, path_file_name(path.substr(path.rfind('@') + 1), false), "¡02CUBO");
        if (!found.empty())
            menu.add_separator();
        menu.add_item(other_view, translate("Busca configuración..."), "¡80BAR1");
        Window& button = *get_child_hwnd(find_view);
        const int item = menu.choose(button, {0, button.rect().height()});
        // 0 means that nothing was chosen. Item 12102 is found[2].
        const std::string path = item == 0            ? ""
                                 : item == other_view ? ask_for_view(false)
                                                      : found[item - first_found_view];
        return path.empty() ? 1 : apply_cube_configuration(cube_->site, path);
    }

    // Null until open() has found the control among the children; the event handlers rely on it.
    CvenCUBO* cube_ = nullptr;
    std::shared_ptr<chart::Cchart> chart_;
    std::optional<ModalGuard> others_;
};

// A site without a control is enough for this. When the query fails, nothing is written.
int save_cube(Ccubo definition, std::string_view path)
{
    CubeSite site;
    return fill_cube_from_query(site, definition) == 0 ? save_cube_file(site, path) : -1;
}

} // namespace

int open_cube_dashboard(const Ccubo& definition, std::string_view file_name)
{
    if (!file_name.empty())
        return save_cube(definition, file_name);
    auto dashboard = std::make_unique<Cvencub>();
    const int result = dashboard->open(definition);
    // Kept even when open() fails, since the window may still be up with its error and only the
    // close button and help at hand.
    keep_open(std::move(dashboard));
    return result;
}

chart::Cdibgrf build_chart_series(const PivotView& view)
{
    // An axis without dimensions has its total to show.
    auto members_of = [&](const AxisView& lines, Orientation axis) {
        const Dimension* dimension = first_dimension(view.pivot(), axis);
        std::vector<std::pair<int, std::string>> members;
        // The children of node 0 are the members of the first dimension. An axis without
        // dimensions must have no children there, since dimension is null in that case; node 0
        // itself then stands for the total.
        for (int node : lines.nodes[0].children)
            members.emplace_back(node, shown_text(dimension->members[lines.nodes[node].member]));
        return dimension ? members : decltype(members){{0, translate("Total")}};
    };
    chart::Cdibgrf data;
    data.options.in_colour = true;
    data.options.type = chart::ChartType::bars;
    // Without a measure the chart gets its options but neither categories nor series.
    if (view.measures().empty())
        return data;
    const auto categories = members_of(view.rows(), view.pivot().of_rows());
    for (const auto& [row, name] : categories)
        data.categories.push_back(name);
    for (const auto& [column, name] : members_of(view.columns(), view.pivot().of_columns())) {
        chart::ChartSeries& series = data.add_series(name);
        // A cell without a value counts as 0 instead of being left out, which keeps the values in
        // step with the categories. An amount of -5 is charted as 5.
        for (const auto& [row, category] : categories)
            series.values.push_back(std::abs(view.value(row, column, view.measures()[0]).value_or(0)));
    }
    return data;
}

} // namespace cube
