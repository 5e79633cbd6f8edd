#include "upgrade/migrations/contracting_files.hpp"

#include "dictionary/concepts/concept_types.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using namespace core;
using database::Regenerate;

namespace {

Status convert_file(CompanyDatabase& database, int expense_file, const std::vector<std::string_view>& parts)
{
    Cvar code, title, date, state, company, department, remarks;
    if (database.query_row({"select c.cod,c.res,c.fec,c.est,c.emp,p.pdpide,p.tex from pex p"
                            " left join con c on c.ide=p.ide where p.ide=?",
                            expense_file},
                           {&code, &title, &date, &state, &company, &department, &remarks}) != 0)
        return Status::failed;
    using dictionary::type_code::contracting_file;
    const core::Read<int> other =
        database.table("con").find_id_by_company_keys(company.to_int(), contracting_file, code);
    if (!other)
        return Status::failed;
    if (*other != 0)
        return error_printf("%s (%s)", translate("El código ya existe"), code.to_text());
    const core::Read<int> file = database.table("con").create_record({{"tip", contracting_file},
                                                                      {"cod", code},
                                                                      {"res", title},
                                                                      {"fec", date},
                                                                      {"est", state},
                                                                      {"emp", company}});
    if (!file || database.execute_sql({"update k_xpe set ide=?,expide=?,pdpide=?,tex=? where ide=?", *file,
                                       expense_file, department, remarks, expense_file}) != 0)
        return Status::failed;
    for (std::string_view part : parts)
        if (database.execute_sql(
                {text_printf("update %s set xpeide=? where pexide=?", part), *file, expense_file}) != 0)
            return Status::failed;
    return Status::done;
}

// A table keeps the old references as long as one of its rows has no other.
void drop_old_references(Upgrade& upgrade, std::string_view part)
{
    if (!upgrade.counts_none(
            text_printf("select count(*) from %s where pexide<>0 and (xpeide=0 or xpeide is null)", part)))
        return;
    upgrade.renew_indexes(part, Regenerate::drop_only);
    upgrade.drop_column("pexide", part);
    upgrade.renew_indexes(part, Regenerate::drop_and_create);
}

} // namespace

void convert_contracting_files(Upgrade& upgrade)
{
    std::vector<std::string_view> parts;
    for (std::string_view part : {"k_ace", "k_ofe", "k_sep", "k_dcn"})
        if (upgrade.answers(text_printf("select max(pexide) from %s", part)))
            parts.push_back(part);
    std::vector<int> files;
    if (!upgrade.report(upgrade.database.query_int_list(
            "select pex.ide from pex,k_xpe where pex.ide=k_xpe.ide order by pex.ide", files)))
        return;
    int converted = 0;
    for (int file : files)
        converted += upgrade.convert_row(row_name("pex", file),
                                         [&] { return convert_file(upgrade.database, file, parts); });
    upgrade.log(text_printf("Adaptados %d expedientes de contratación", converted));
    for (std::string_view part : parts)
        drop_old_references(upgrade, part);
}

void link_guarantees_to_offers(Upgrade& upgrade)
{
    if (upgrade.answers("select max(avride) from k_aof") &&
        upgrade.run(
            "update k_avr set ofeide=(select max(k_aof.ofeide) from k_aof where k_aof.avride=k_avr.ide)"
            " where ide in (select avride from k_aof)"))
        upgrade.drop_table("k_aof");
}

} // namespace upgrade
