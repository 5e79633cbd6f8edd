/*
 * Draws a chart or opens a cube dashboard from a JSON file. chart_sheet and dashboard both read
 * the file named by the first word into a bundle and turn it into the definition they need; the
 * chart then goes to draw_sheet, while the cube is opened inside with_windows. list_cube_cells
 * goes the other way: it prints the cells of the open dashboards, one JSON object each, and
 * list_windows calls it after the forms.
 */
#include "chart/engine.hpp"
#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "cube/cube_control.hpp"
#include "cube/dashboard.hpp"
#include "forms/form.hpp"
#include "options.hpp"
#include "variant/json_format.hpp"

namespace show {

using namespace core;

namespace {

int read_json(std::string_view path, vti::ibundle& document)
{
    std::string text;
    if (file_read(path, text) != 0)
        return -1;
    return vti::JsonFormat{}.read(text, document) == 0 ? 0 : error_printf("No JSON (%s)", path);
}

// A missing key gives an empty list, so the loops over it do nothing and a file may leave out any
// list read this way.
vti::ivarray list_in(const vti::ibundle& document, std::string_view key)
{
    return document.has(key) ? document.get_array(key) : vti::ivarray{};
}

chart::Cdibgrf chart_of(const vti::ibundle& document)
{
    chart::Cdibgrf data;
    // A file without leyenda gets the legend numbered 1.
    data.options = {.type = chart::ChartType{document.get_long("tipo")},
                    .in_colour = document.get_long("encolor") != 0,
                    .legend = chart::Legend{document.get_long("leyenda", 1)},
                    .value_labels = chart::ValueLabels{document.get_long("rotval")}};
    for (const vti::avariant& category : list_in(document, "categorias"))
        data.categories.push_back(category.to_string());
    // Entries that are not objects are passed over. A value not held as a double, such as a quoted
    // "12.5", is converted from its text.
    for (const vti::avariant& item : list_in(document, "series"))
        if (const auto* given = item.get_if<vti::ibundle>()) {
            chart::ChartSeries& series = data.add_series(given->get_string("name"));
            for (const vti::avariant& value : list_in(*given, "values"))
                series.values.push_back(value.is<double>() ? value.get<double>()
                                                           : text_to_double_plain(value.to_string()));
        }
    return data;
}

cube::Ccubo cube_of(const vti::ibundle& document)
{
    cube::Ccubo definition;
    definition.cube_file = document.get_string("lee");
    definition.title = document.get_string("titulo");
    definition.connection = document.get_string("conexion");
    definition.query = document.get_string("consulta");
    // Each key feeds one list, reached by pointer so that the entries land in the definition
    // itself. A name from the file serves as both name and text of its entry.
    for (const auto& [key, items] : {std::pair{"dimver", &definition.vertical},
                                     {"dimhor", &definition.horizontal},
                                     {"dimfuera", &definition.outside},
                                     {"hechobase", &definition.base_facts},
                                     {"hecho", &definition.facts}})
        for (const vti::avariant& name : list_in(document, key))
            items->push_back({name.to_string(), name.to_string()});
    // Runs after the lists, so formulas stand behind the plain facts.
    if (const vti::ibundle* formulas = document.find_bundle("formula"))
        for (const auto& [name, expression] : *formulas)
            definition.facts.push_back({.name = name, .text = expression.to_string(), .is_formula = true});
    return definition;
}

// path[i] is the index of a member in the i-th dimension placed on the axis, hence the double
// lookup. A path shorter than the axis names only the dimensions it covers; a longer one would
// read past the end.
std::string members_of(const cube::Pivot& pivot, cube::Orientation axis, const cube::MemberPath& path)
{
    std::string texts;
    for (std::size_t i = 0; i < path.size(); ++i)
        texts += (i == 0 ? "" : ",") +
                 json_text(pivot.dimensions[pivot.placements[axis].dimensions[i]].members[path[i]].text);
    return texts;
}

void list_cells(const cube::PivotView& view)
{
    const cube::Pivot& pivot = view.pivot();
    // Combinations without a value print nothing, but a sum of zero is printed, since the test
    // asks whether a value is there. Fifteen digits hide the noise of binary fractions: 0.1 + 0.2
    // comes out as 0.3.
    for (int row : view.rows().lines)
        for (int column : view.columns().lines)
            for (int measure : view.measures())
                if (const std::optional<double> sum = view.value(row, column, measure))
                    print_line(
                        text_printf(R"({"rows":[%s],"columns":[%s],"fact":%s,"sum":%.15g})",
                                    members_of(pivot, pivot.of_rows(), view.rows().path_of(row)),
                                    members_of(pivot, pivot.of_columns(), view.columns().path_of(column)),
                                    json_text(pivot.measures[measure].name), *sum));
}

} // namespace

// Forms without a cube control are passed over, so this can run whatever is open.
void list_cube_cells()
{
    for (forms::Cven* form : forms::open_forms())
        if (auto* control = form->get_child_interface<cube::CvenCUBO>(cube::dashboard_cube))
            list_cells(control->site.view());
}

// words[0] exists because run in main.cpp compares the number of words with the mode's before
// calling it; dashboard relies on the same check.
int chart_sheet(const Options& options)
{
    vti::ibundle document;
    if (read_json(options.words[0], document) != 0)
        return -1;
    const chart::Cdibgrf data = chart_of(document);
    const drawing::Rect area = drawing::Rect::at({}, options.size);
    const std::optional<std::string> name = options.find("engine");
    // Without --engine the data draws itself. With it, an engine is given the data and draws in
    // its place.
    if (!name)
        return draw_sheet(options, [&](drawing::Cdibdc& context) { return data.draw(context, area); });
    // The digits are tested before the conversion, and the number has to lie below
    // flat_type_count.
    if (name != "3d" && (!str_is_digits(*name) || text_to_int_plain(*name) >= chart::flat_type_count))
        return error_text("--engine 0..10|3d");
    const auto engine = name == "3d" ? chart::make_surface_engine() : chart::make_flat_engine();
    engine->options.type = chart::FlatType{text_to_int_plain(*name)};
    engine->set_data(data);
    return draw_sheet(options, [&](drawing::Cdibdc& context) { return engine->draw(context, area); });
}

int dashboard(const Options& options)
{
    vti::ibundle document;
    if (read_json(options.words[0], document) != 0)
        return -1;
    return with_windows(options, [&] {
        const int result = cube::open_cube_dashboard(cube_of(document));
        // Without --size the dashboard keeps the size it opened with. The form just opened is
        // taken to be the last of open_forms, so this may run only after a success; its corner
        // stays where it was.
        if (result == 0 && options.find("size")) {
            window::Window& window = forms::open_forms().back()->window();
            window.move(drawing::Rect::at(window.rect().corner(), options.size));
        }
        return result;
    });
}

} // namespace show
