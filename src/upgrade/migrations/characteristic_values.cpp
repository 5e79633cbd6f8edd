#include "upgrade/migrations/characteristic_values.hpp"

#include "business/master_data/product_characteristics.hpp"
#include "core/text/text_printf.hpp"
#include "database/schema/table_catalogue.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using core::text_printf;

namespace {

// Catalogues have very many lines: what set_product_characteristic looks up for each, one query answers.
int move_values(CompanyDatabase& database, std::string_view table, int element_type)
{
    if (int exists = database::table_exists(database.table(table)); exists <= 0)
        return exists;
    auto characteristics = database.table("relelecar");
    ValueRows values;
    if (database.query_values(
            {text_printf("select r.ide,v.val,v.proide,v.caride,c.cod,coalesce(c.valtip,0),v.pos from %s v"
                         " inner join auxcartec c on c.ide=v.caride"
                         " left join relelecar r on r.caride=v.caride and r.proide=v.proide and r.tipele=?"
                         " where v.proide<>0 order by v.proide,v.pos",
                         table),
             element_type},
            values) != 0)
        return -1;
    for (const std::vector<Cvar>& value : values) {
        int row = value[0].to_int();
        if (row == 0)
            row = characteristics.create_record({{"tipele", element_type},
                                                 {"proide", value[2]},
                                                 {"caride", value[3]},
                                                 {"codcar", value[4]},
                                                 {"valtip", value[5]},
                                                 {"pos", value[6].to_int()}});
        if (row == 0 || business::write_characteristic_value(database, row, value[1].to_text()) != 0)
            return -1;
    }
    return database.execute_sql(text_printf("delete from %s", table));
}

} // namespace

void check_characteristic_values(Upgrade& upgrade)
{
    upgrade.report(move_values(upgrade.database, "catprocar", dictionary::type_code::catalogue));
    upgrade.report(move_values(upgrade.database, "ppoprocar", dictionary::type_code::budget));
}

} // namespace upgrade
