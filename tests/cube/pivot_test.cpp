#include "ado/connection.hpp"
#include "core/error_record.hpp"
#include "cube/configuration.hpp"
#include "cube/cube_file.hpp"
#include "cube/sales.hpp"
#include "mariadb_server.hpp"
#include "temporary_folder.hpp"

#include <random>

namespace cube {
namespace {

using Sums = std::map<std::string, double>; // by "dimension=member;" in the order of the dimensions

// What the view shows, and what the database makes of the same groups.
void expect_sums_of_the_database(const CubeSite& site, ado::Connection& connection, const std::string& where)
{
    const Pivot& pivot = site.pivot();
    const PivotView& view = site.view();
    std::map<std::string, Sums> shown; // by the columns of their group
    for (int row : view.rows().lines)
        for (int column : view.columns().lines) {
            std::string group, key;
            for (const auto& [axis, path] : {std::pair{pivot.of_rows(), view.rows().path_of(row)},
                                             {pivot.of_columns(), view.columns().path_of(column)}})
                for (std::size_t i = 0; i < path.size(); ++i) {
                    const Dimension& dimension = pivot.dimensions[pivot.placements[axis].dimensions[i]];
                    group += "," + dimension.field;
                    key += dimension.members[path[i]].text + ";";
                }
            Sums& sums = shown[group];
            if (const std::optional<double> sum = view.value(row, column, 1)) {
                sums[key] = *sum;
                EXPECT_EQ(view.value(row, column, 2), *sum * 2 + view.value(row, column, 0).value());
            }
        }
    for (const auto& [group, sums] : shown) {
        ado::RowBuffer rows;
        connection.run("select sum(importe)" + group + " from ventas " + where +
                           (group.empty() ? "" : " group by " + group.substr(1)),
                       {}, rows);
        Sums expected;
        for (std::size_t row = 0; row < rows.size(); ++row) {
            std::string key;
            for (std::size_t column = 1; column < rows.fields.size(); ++column)
                key += rows.value(row, column).to_text() + ";";
            if (!rows.value(row, 0).is_empty())
                expected[key] = rows.value(row, 0).to_double();
        }
        EXPECT_EQ(sums, expected) << group;
    }
}

TEST(Pivot, SumsAsTheDatabaseDoes)
{
    TemporaryFolder folder;
    for (const std::string& text :
         {"Driver=SQLite3 ODBC Driver;Database=" + folder / "a.db", MariadbServer::new_database("cubo")})
    {
        ado::Connection connection;
        connection.open(text, ado::Connection::Missing::create);
        connection.execute("create table ventas (zona varchar(9), obra varchar(9), ano int, importe "
                           "decimal(9,2), horas int)");
        const core::Cvar zones[] = {"Ávila", "Añón", "Sur", {}}, works[] = {"Peña", "l'Alt", {}},
                         years[] = {999, 2025, {}};
        std::mt19937 random;
        for (int i = 0; i < 60; ++i) {
            const core::Cvar values[] = {zones[random() % 4], works[random() % 3], years[random() % 3],
                                         i % 3 == 0 ? core::Cvar{} : core::Cvar{random() % 400 / 4.0 - 30},
                                         i};
            connection.execute("insert into ventas values (?,?,?,?,?)", values);
        }
        Ccubo definition;
        definition.connection = text;
        definition.query = "select * from ventas";
        definition.vertical = {{"Zona", "zona"}, {"Obra", "obra"}};
        definition.horizontal = {{"Año", "ano"}};
        definition.base_facts = {{"horas"}};
        definition.facts = {{"importe", "Importe total"},
                            {.name = "doble", .text = "importe*2+horas", .is_formula = true}};
        CubeSite site;
        fill(site, definition);
        EXPECT_EQ(site.view().measures(), (std::vector{1, 2}));
        expect_sums_of_the_database(site, connection, "");
        site.transpose();
        expect_sums_of_the_database(site, connection, "");
        site.expand_all();
        expect_sums_of_the_database(site, connection, "");
        site.change([](Pivot& pivot) { pivot.move_dimension(1, horizontal, 0); });
        site.expand_all();
        expect_sums_of_the_database(site, connection, "");
        site.change([](Pivot& pivot) {
            pivot.move_dimension(0, outside);
            pivot.dimensions[0].chosen = 2; // after null and "Añón"
        });
        expect_sums_of_the_database(site, connection, "where zona = 'Ávila'");

        CubeSite once, often;
        fill(once, definition);
        definition.query = "select a.* from ventas a, ventas b"; // more than a batch
        fill(often, definition);
        EXPECT_EQ(often.view().value(0, 0, 1), 60 * once.view().value(0, 0, 1).value());
    }
}

TEST(Pivot, IsLaidOutWithItsTotals)
{
    CubeSite site;
    fill(site);
    site.change([](Pivot& pivot) { pivot.toggle_member(vertical, {0}); });
    EXPECT_EQ(sketch(site), "|año|999|2025|Total|\n"
                            "zona|ciudad|importe|importe|importe|\n"
                            "Norte|Ávila||20,00|20,00|\n"
                            "Norte|Lugo|1,50|10,00|11,50|\n"
                            "Norte|Total|1,50|30,00|31,50|\n"
                            "Sur|||-4,00|-4,00|\n"
                            "Total||1,50|26,00|27,50|\n");
    site.toggle_tree_mode();
    site.change([](Pivot& pivot) { pivot.totals_off = true; });
    EXPECT_EQ(sketch(site), "año|999|2025|\n"
                            "zona / ciudad|importe|importe|\n"
                            "Norte|||\n"
                            " Ávila||20,00|\n"
                            " Lugo|1,50|10,00|\n"
                            "Sur||-4,00|\n");
}

TEST(Pivot, WhatCannotBeWorkedOutIsEmpty)
{
    Ccubo definition;
    definition.vertical = {{"zona"}};
    definition.facts = {{"Importe neto"},
                        {"unidades"},
                        {.name = "precio", .text = "Importe neto/unidades", .is_formula = true},
                        {.name = "doble", .text = "red(precio;1)*2", .is_formula = true}};
    definition.names = {"zona", "Importe neto", "unidades"};
    definition.rows = {{{}, 500, 0}, {"Norte", 9, 2}, {"Sur", {}, 3}};
    CubeSite site;
    fill(site, definition);
    EXPECT_EQ(sketch(site), "zona|Importe neto|unidades|precio|doble|\n"
                            "(vacío)|500,00|0,00|||\n"
                            "Norte|9,00|2,00|4,50|9,00|\n"
                            "Sur||3,00|||\n"
                            "Total|509,00|5,00|101,80|203,60|\n");
}

TEST(Pivot, ADayIsAMemberWithoutAnHour)
{
    TemporaryFolder folder;
    Ccubo definition;
    definition.connection = "Driver=SQLite3 ODBC Driver;Database=" + folder.write("a.db", "");
    ado::Connection connection;
    connection.open(definition.connection);
    connection.execute("create table partes (dia datetime)");
    connection.execute("insert into partes values ('2025-02-01 00:00:00'), ('2025-01-03 08:30:00')");
    definition.query = "select * from partes";
    definition.vertical = {{"dia"}};
    CubeSite site;
    fill(site, definition);
    EXPECT_EQ(sketch(site), "dia||\n03/01/2025 08:30:00||\n01/02/2025||\nTotal||\n");
}

TEST(Pivot, AFailedFillSaysWhyAndLeavesTheCube)
{
    TemporaryFolder folder;
    const std::string database =
        "Driver=SQLite3 ODBC Driver;PWD=secreto;Database=" + folder.write("a.db", "");
    const std::pair<std::function<void(Ccubo&)>, std::string> cases[] = {
        {[](Ccubo& c) { c.names[0] = "Zona"; },
         "Fila 1, Columna 1 (Zona)\n * No se encontró la dimensión: Zona"},
        {[](Ccubo& c) { c.rows[1].push_back(1); }, "valor de la celda (1,4) [base 0]"},
        {[](Ccubo& c) { c.facts.push_back({.name = "f", .text = "nada*2", .is_formula = true}); },
         "f (nada*2)"},
        {[&](Ccubo& c) {
             std::tie(c.connection, c.query) = std::pair{database, "selct"};
         },
         "Error en SQL:\nselct"},
        {[&](Ccubo& c) {
             std::tie(c.connection, c.query) = std::pair{database, "select 1 zona"};
         },
         "columna: ciudad"},
        {[&](Ccubo& c) {
             std::tie(c.connection, c.query) = std::pair{database + "x", "select 1"};
         },
         "Error en SQL"},
        {[&](Ccubo& c) { c.cube_file = folder.write("a.cube", "PK"); }, "no es un microcubo"},
    };
    CubeSite site;
    fill(site);
    const std::string before = sketch(site);
    for (const auto& [spoil, message] : cases) {
        Ccubo definition = sales();
        spoil(definition);
        EXPECT_EQ(fill_cube_from_query(site, definition), -1);
        EXPECT_NE(core::last_error().message.find(message), std::string::npos) << core::last_error().message;
        EXPECT_EQ(core::last_error().message.find("secreto"), std::string::npos);
        EXPECT_EQ(sketch(site), before);
    }
}

TEST(CubeFiles, GiveTheSameViewAndRefuseDamage)
{
    TemporaryFolder folder;
    CubeSite site, other;
    fill(site);
    site.change([](Pivot& pivot) { pivot.move_dimension(0, horizontal, 0); });
    site.expand_all();
    site.transpose();
    ASSERT_EQ(serialize_cube_configuration(site, folder / "a.cnfcube"), 0);
    EXPECT_EQ(folder.read("a.cnfcube"),
              "~D|ciudad||0|0|0\r\n~D|zona||0|1|0\r\n~D|año||0|1|0\r\n~C|importe|1\r\n"
              "~V|0\r\n~H|1\r\n~T|1\r\n");
    fill(other);
    ASSERT_EQ(apply_cube_configuration(other, folder / "a.cnfcube"), 0);
    EXPECT_EQ(sketch(other), sketch(site));

    site.change([](Pivot& pivot) { pivot.toggle_member(horizontal, {1}); });
    const std::string bytes = cube_file_bytes(site.pivot());
    ASSERT_EQ(load_cube_file(other, folder.write("a.cube", bytes)), 0);
    EXPECT_EQ(sketch(other), sketch(site));
    for (std::size_t i = 0; i < bytes.size(); ++i) {
        EXPECT_FALSE(read_cube_bytes(bytes.substr(0, i)));
        std::string changed = bytes;
        changed[i] ^= '\x41';
        if (std::optional<Pivot> read = read_cube_bytes(changed)) { // in a text or a sum
            other.show(std::move(*read));
            sketch(other);
        }
    }
}

TEST(CubeFiles, AConfigurationIsReadBackWhateverTheNames)
{
    Ccubo definition = sales();
    definition.vertical[0] = {"zona|~T|1 ", "zona"};
    definition.vertical[1].text = "ciudad | pueblo";
    definition.facts[0] = {"~importe", "importe"};
    CubeSite site;
    fill(site, definition);
    const std::string before = sketch(site), text = configuration_text(site.pivot());
    site.change([&](Pivot& pivot) {
        pivot.move_dimension(0, outside);
        EXPECT_EQ(apply_configuration_text(pivot, text), 0);
    });
    EXPECT_EQ(sketch(site), before);
}

TEST(CubeFiles, ConfigurationsPlaceWhatTheyName)
{
    const std::tuple<std::string, int, std::string> cases[] = {
        {"~T|-1", 0, "~C|importe|1\r\n~V|0\r\n~H|0\r\n~T|1\r\n"},
        {"x ~ D| zona |||1 ~D|ZONA|||0|-1~V|2~V|-1~H~H|3~C|importe", 0,
         "~D|zona||0|0|1\r\n~C|importe|0\r\n~V|0\r\n~H|3\r\n~T|0\r\n"},
        {"~D|año|||0~D|mes|||0~T|1", 11,
         "~D|zona||0|0|0\r\n~D|ciudad||0|0|0\r\n~D|año||0|0|0\r\n~C|importe|1\r\n~V|0\r\n~H|0\r\n~T|0\r\n"},
        {"~C|nada|1", 12, "~C|importe|1\r\n~V|0\r\n~H|0\r\n~T|0\r\n"},
    };
    for (const auto& [text, step, result] : cases) {
        CubeSite site;
        fill(site);
        Pivot pivot = site.pivot();
        EXPECT_EQ(apply_configuration_text(pivot, text), step) << text;
        EXPECT_EQ(configuration_text(pivot), result) << text;
    }
}

} // namespace
} // namespace cube
