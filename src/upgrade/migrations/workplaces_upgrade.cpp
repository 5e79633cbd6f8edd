#include "upgrade/migrations/workplaces_upgrade.hpp"

#include "core/dates/date.hpp"
#include "core/files/file.hpp"
#include "core/files/standard_folders.hpp"
#include "core/text/text.hpp"
#include "database/schema/column_changes.hpp"
#include "upgrade/upgrade.hpp"

#include <algorithm>
#include <array>

namespace upgrade {

using namespace core;
using database::TableDefinition;

namespace {

using PlaceNames = std::array<std::string, 3>; // building, floor, office

class WorkplaceConverter {
public:
    explicit WorkplaceConverter(Upgrade& upgrade)
        : upgrade_(upgrade)
    {
    }

    void convert()
    {
        ValueRows employees;
        upgrade_.report(
            database_.query_values(
                text_printf("select ide,traedi,trapla,trades from %s e order by traedi,trapla,trades,ide",
                            upgrade_.with_columns("emp", "ide,traedi,trapla,trades")),
                employees),
            translate("No se han podido convertir los datos de las ubicaciones"));
        for (const std::vector<Cvar>& row : employees) {
            PlaceNames names{row[1].to_text(), row[2].to_text(), row[3].to_text()};
            if (std::ranges::all_of(names, &std::string::empty))
                continue;
            const int id = row[0].to_int();
            if (!upgrade_.convert_row(row_name("emp", id), [&] { return convert_employee(id, names); }))
                continue;
            report_ += text_printf("%d|%s|%s|%s|Ok.\n", id, names[0], names[1], names[2]);
            ++converted_;
        }
    }

    int converted() const { return converted_; }
    const std::string& report() const { return report_; }

private:
    int convert_employee(int id, const PlaceNames& names)
    {
        const std::array unknown{translate("<Desconocido>"), translate("<Desconocida>"),
                                 translate("<Desconocido>")};
        std::array<int, 3> places{};
        for (int level = 0, parent = 0; level < 3; parent = places[level++]) {
            const core::Read<int> place =
                find_or_create_place(level, parent, names[level].empty() ? unknown[level] : names[level]);
            if (!place)
                return -1;
            places[level] = *place;
        }
        return database_.execute_sql({"update emp set traediide=?,traplaide=?,tradeside=? where ide=?",
                                      places[0], places[1], places[2], id});
    }

    core::Read<int> find_or_create_place(int level, int parent, std::string_view text)
    {
        std::string name = str_left(text, places_.record().find_field("res")->length);
        core::Read<int> id = places_.find_id({"res=? and niv=? and padide=?", name, level, parent});
        if (!id || *id != 0)
            return id;
        std::string code;
        do {
            code = text_printf("%04d", ++last_code_);
            id = places_.find_id_by_code(code);
        } while (id && *id != 0);
        if (!id)
            return id;
        return places_.create_record({{"cod", code}, {"res", name}, {"niv", level}, {"padide", parent}});
    }

    Upgrade& upgrade_;
    CompanyDatabase& database_ = upgrade_.database;
    TableDefinition places_ = database_.table("auxlug");
    int last_code_ = 0;
    int converted_ = 0;
    std::string report_;
};

} // namespace

void convert_workplaces(Upgrade& upgrade)
{
    if (upgrade.count("select count(*) from emp where traediide<>0 or traplaide<>0 or tradeside<>0") != 0)
        return;
    upgrade.log("Actualizando datos de ubicación");
    WorkplaceConverter converter{upgrade};
    converter.convert();
    trace_printf("%s. %d\n", translate("Actualizados OK"), converter.converted());
    std::string name = text_printf("lugares_%d.txt", date_current());
    if (file_write(temp_path(name), converter.report()) != 0)
        database::trace_warning(); // the list is only for information
}

} // namespace upgrade
