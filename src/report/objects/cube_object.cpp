#include "core/files/path.hpp"
#include "core/text/collation.hpp"
#include "core/text/text.hpp"
#include "cube/dashboard.hpp"
#include "report/host.hpp"
#include "report/objects/objects.hpp"
#include "script/conversions.hpp"

namespace report {

using cube::Ccubo;
using script::Call;
using script::Outcome;
using script::Value;

namespace {

constexpr int longest_name = 255;

std::string name_at(const Call& call, std::size_t position)
{
    return core::str_left(call.text(position), longest_name);
}

template <typename Item>
Outcome append(std::vector<Item>& list, Item item)
{
    list.push_back(std::move(item));
    return Outcome::done;
}

template <typename Field>
Outcome assign(Field& field, Field value)
{
    field = std::move(value);
    return Outcome::done;
}

template <auto list>
Outcome add_dimension(Ccubo& cube, Call& call)
{
    return append(cube.*list, {.name = name_at(call, 0),
                               .text = name_at(call, 1),
                               .option = call.integer(2),
                               .has_subtotals = call.integer(3, 1) != 0});
}

Outcome add_fact(Ccubo& cube, Call& call)
{
    return append(cube.facts, {.name = name_at(call, 0),
                               .text = name_at(call, 1),
                               .option = call.integer(2),
                               .visible = call.integer(3) != 0});
}

Outcome add_formula(Ccubo& cube, Call& call)
{
    return append(cube.facts, {.name = name_at(call, 0),
                               .text = name_at(call, 1),
                               .visible = call.integer(2) != 0,
                               .is_formula = true});
}

Outcome add_rows(Ccubo& cube, Call& call)
{
    const core::Cvartab table = script::table_of(call[0]);
    for (int row = 0; row < table.rows(); ++row) {
        std::vector<core::Cvar>& values = cube.rows.emplace_back();
        for (int column = 0; column < table.columns(); ++column)
            values.push_back(table.cell(row, column));
    }
    return Outcome::done;
}

// With a title for the window, which shows its own failures, or with the name of a cube file to write.
Outcome present(Ccubo& cube, Call& call)
{
    if (static_cast<const Cimppag&>(call.host).pass == Cimppag::Pass::counting)
        return Outcome::done;
    const std::string text = call.has_form("t") ? call.text(0) : "";
    const bool is_file = core::same_in_any_case(core::path_extension(text), "cube");
    Ccubo shown = cube;
    if (!text.empty() && !is_file)
        shown.report_title = name_at(call, 0);
    const int result = cube::open_cube_dashboard(shown, is_file ? text : "");
    return is_file && result != 0 ? call.host.stop(script::EndState::member_failed) : Outcome::done;
}

constexpr script::Member<Ccubo> members[] = {
    {"conexion", "t", [](Ccubo& cube, Call& call) { return assign(cube.connection, call.text(0)); }},
    {"consulta", "t", [](Ccubo& cube, Call& call) { return assign(cube.query, call.text(0)); }},
    {"presenta", "*", present},
    {"dimhor", "vvv|vvvv", add_dimension<&Ccubo::horizontal>},
    {"dimver", "vvv|vvvv", add_dimension<&Ccubo::vertical>},
    {"dimfuera", "vvv|vvvv", add_dimension<&Ccubo::outside>},
    {"hechobase", "t",
     [](Ccubo& cube, Call& call) { return append(cube.base_facts, {.name = name_at(call, 0)}); }},
    {"hecho", "ttii", add_fact},
    {"formula", "tti", add_formula},
    {"lee", "t", [](Ccubo& cube, Call& call) { return assign(cube.cube_file, name_at(call, 0)); }},
    {"totales", "i", [](Ccubo& cube, Call& call) { return assign(cube.totals_off, call.integer(0) == 0); }},
    {"titulo", "t", [](Ccubo& cube, Call& call) { return assign(cube.title, name_at(call, 0)); }},
    {"dimnom", "t", [](Ccubo& cube, Call& call) { return append(cube.names, call.text(0)); }},
    {"dimdat", "a", add_rows},
};

struct CcuboScript : Ccubo, script::MemberTable<Ccubo> {
    CcuboScript()
        : MemberTable(*this, members)
    {
    }
};

} // namespace

std::shared_ptr<script::ScriptObject> new_cube_object(const Cimppag& host)
{
    auto cube = std::make_shared<CcuboScript>();
    cube->script_file = host.include_files.empty() ? "" : host.include_files.back();
    cube->report_title = host.titles.empty() ? "" : host.titles.back();
    return cube;
}

void add_cube_names(script::Names& names)
{
    script::add_names(names, members);
}

} // namespace report
