#include "upgrade/migrations/characteristic_values.hpp"

#include "business/master_data/product_characteristics.hpp"
#include "core/dates/date_text.hpp"
#include "core/text/text.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using core::text_printf;

namespace {

// The old column was a free text: "to be decided", where a date is asked for.
bool is_of_type(std::string_view text, int type)
{
    constexpr int integer = 1, decimal = 2, date = 3, one_of_a_list = 7;
    if (type == date)
        return text.empty() || core::date_parse(text) != 0;
    return !core::is_one_of(type, integer, decimal, one_of_a_list) ||
           text.find_first_not_of("0123456789+-., ") == text.npos;
}

// Catalogues have very many lines: what set_product_characteristic looks up for each, one query answers.
void move_values(Upgrade& upgrade, std::string_view table, int element_type)
{
    CompanyDatabase& database = upgrade.database;
    auto characteristics = database.table("relelecar");
    ValueRows values;
    if (!upgrade.answers(text_printf("select ide from %s where ide=0", table)) ||
        !upgrade.report(
            database.query_values(
                {text_printf(
                     "select v.ide,r.ide,v.val,v.proide,v.caride,c.cod,coalesce(r.valtip,c.valtip,0),v.pos "
                     "from %s"
                     " v inner join auxcartec c on c.ide=v.caride left join relelecar r on"
                     " r.caride=v.caride and r.proide=v.proide and r.tipele=?"
                     " where v.proide<>0 order by v.proide,v.pos,v.ide",
                     table),
                 element_type},
                values),
            table))
        return;
    bool has_all = true;
    for (const std::vector<Cvar>& value : values) {
        const std::string text = value[2].to_text();
        has_all &= upgrade.convert_row(row_name(table, value[0].to_int()), [&]() -> Status {
            core::Read<int> row = value[1].to_int();
            if (*row == 0)
                row = characteristics.create_record({{"tipele", element_type},
                                                     {"proide", value[3]},
                                                     {"caride", value[4]},
                                                     {"codcar", value[5]},
                                                     {"valtip", value[6]},
                                                     {"pos", value[7].to_int()}});
            if (!row)
                return Status::failed;
            return is_of_type(text, value[6].to_int())
                       ? business::write_characteristic_value(database, *row, text)
                       : characteristics.write_column(*row, "valt", text);
        });
    }
    if (has_all)
        upgrade.run(text_printf("delete from %s", table));
}

} // namespace

void check_characteristic_values(Upgrade& upgrade)
{
    move_values(upgrade, "catprocar", dictionary::type_code::catalogue);
    move_values(upgrade, "ppoprocar", dictionary::type_code::budget);
}

} // namespace upgrade
