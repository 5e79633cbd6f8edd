/*
 * Gives scripts a chart that they set up member by member and then hand to a band as a value. The
 * members write straight into the chart, mostly through templates that are bound to one option,
 * title or setter in the table. Categories and series add up over the calls until "libera" clears
 * the chart. chart_of() is the way back from a script value to the chart.
 */
#include "chart/chart_data.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "report/objects/objects.hpp"

namespace report {

using chart::Cdibgrf;
using chart::ChartOptions;
using script::Call;
using script::Outcome;

namespace {

constexpr int longest_title = 255;

// The option is a template argument, so each entry of the table gets its own plain function. The
// cast takes its type from the option, which lets one template serve options of different types.
template <auto option>
Outcome set_number(Cdibgrf& chart, Call& call)
{
    chart.options.*option =
        static_cast<std::remove_reference_t<decltype(chart.options.*option)>>(call.integer(0));
    return Outcome::done;
}

template <auto title>
Outcome set_title(Cdibgrf& chart, Call& call)
{
    // A longer title is cut without an error.
    chart.options.*title = core::str_left(call.text(0), longest_title);
    return Outcome::done;
}

template <auto setter>
Outcome set_from_text(Cdibgrf& chart, Call& call)
{
    (chart.*setter)(call.text(0));
    return Outcome::done;
}

Outcome set_spacing(Cdibgrf& chart, Call& call)
{
    chart.set_spacing(call.number(0));
    return Outcome::done;
}

Outcome set_thickness(Cdibgrf& chart, Call& call)
{
    chart.options.thickness = call.number(0);
    return Outcome::done;
}

Outcome set_line_styles(Cdibgrf& chart, Call& call)
{
    // An integer sets the single option and leaves the list of styles alone; a text replaces the
    // whole list, so a second call does not add to the first.
    if (call[0].is_integer())
        return set_number<&ChartOptions::line_style>(chart, call);
    chart.line_styles.clear();
    for (int style : core::split_to_ints(call.text(0)))
        chart.line_styles.push_back(canvas::PenStyle{style});
    return Outcome::done;
}

Outcome add_categories(Cdibgrf& chart, Call& call)
{
    // The texts go behind those of earlier calls.
    for (std::string& category : script::script_array_texts(call[0]))
        chart.categories.push_back(std::move(category));
    return Outcome::done;
}

Outcome add_series(Cdibgrf& chart, Call& call)
{
    // The values are the last argument in both forms, so a call with one argument adds a series
    // with an empty name.
    chart.add_series(call.count() == 2 ? call.text(0) : "").values =
        script::script_array_numbers(call.arguments.back());
    return Outcome::done;
}

Outcome clear(Cdibgrf& chart, Call&)
{
    chart.clear();
    return Outcome::done;
}

constexpr script::Member<Cdibgrf> members[] = {
    {"esdibgrf", "", [](Cdibgrf&, Call& call) { return call.answer(1); }},
    {"tipo", "i", set_number<&ChartOptions::type>},
    {"encolor", "i", set_number<&ChartOptions::in_colour>},
    {"rotval", "i", set_number<&ChartOptions::value_labels>},
    {"rotdec", "i", set_number<&ChartOptions::label_decimals>},
    {"leyenda", "i", set_number<&ChartOptions::legend>},
    {"guiashor", "i", set_number<&ChartOptions::horizontal_guides>},
    {"guiasver", "i", set_number<&ChartOptions::vertical_guides>},
    {"espacio", "n", set_spacing},
    {"rotuloG", "t", set_title<&ChartOptions::title>},
    {"rotuloX", "t", set_title<&ChartOptions::x_title>},
    {"rotuloY", "t", set_title<&ChartOptions::y_title>},
    {"colorfondo", "t", set_from_text<&Cdibgrf::set_background_color>},
    {"categorias", "a", add_categories},
    {"serie", "a|ta", add_series},
    {"paleta", "t", set_from_text<&Cdibgrf::set_palette>},
    {"grosor", "n", set_thickness},
    {"tipoLinea", "i|t", set_line_styles},
    {"fondoDegradado", "i|b", set_number<&ChartOptions::gradient_background>},
    {"colorDegradado", "i|b", set_number<&ChartOptions::gradient_bars>},
    {"abreviaCategorias", "i|b", set_number<&ChartOptions::abbreviates_categories>},
    {"libera", "", clear},
};

// The chart is the first base and so is complete when MemberTable gets a reference to it. Being
// one object, the chart and its script side also share one lifetime.
struct CdibgrfScript : Cdibgrf, script::MemberTable<Cdibgrf> {
    CdibgrfScript()
        : MemberTable(*this, members)
    {
    }
};

} // namespace

std::shared_ptr<script::ScriptObject> new_chart_object()
{
    return std::make_shared<CdibgrfScript>();
}

// Looks for the type that new_chart_object() makes. The result is null for a value that holds no
// chart, which add_value() uses to tell charts from other values.
std::shared_ptr<const Cdibgrf> chart_of(const script::Value& value)
{
    return value.object<CdibgrfScript>();
}

void add_chart_names(script::Names& names)
{
    // Taken from the table that the chart object calls through, so that names and members cannot
    // drift apart.
    script::add_names(names, members);
}

} // namespace report
