// The values that new rows of some tables begin with, beside those that their creator gives.

#include "core/dates/date.hpp"
#include "core/error_record.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_lookup.hpp"

#include <algorithm>

namespace dictionary {

using namespace core;

namespace {

class NewRecord {
public:
    NewRecord(CompanyDatabase& database, const TableRecord& table, int id, const ColumnValues& given)
        : database(database)
        , parameters(database.parameters())
        , id(id)
        , table_(database, table)
        , given_(given)
    {
    }

    // Writes the defaults of columns that the creator left open.
    Status write(const ColumnValues& defaults)
    {
        ColumnValues open;
        for (auto& [column, value] : defaults)
            if (!given_.find(column))
                open.set(column, value);
        return table_.write_columns(id, open);
    }

    // Of the concept that the row belongs to.
    Cvar of_concept(std::string_view column) { return database.table("con").column(id, column); }

    CompanyDatabase& database;
    ParameterCache& parameters;
    int id;

private:
    TableDefinition table_;
    const ColumnValues& given_;
};

// The default bank type, when there is one, with the other values.
Status write_with_bank_type(NewRecord& row, ColumnValues values = {})
{
    const Read<int> type = row.database.default_bank_type();
    if (!type)
        return Status::failed;
    if (*type != 0)
        values.set("bantipide", *type);
    return row.write(values);
}

Read<int> default_warehouse(NewRecord& row)
{
    constexpr int warehouse = 2;
    int of_employee = row.database.table("emp").column(row.database.user().employee, "almide").to_int();
    if (of_employee != 0)
        return of_employee;
    return find_concept_by_code(row.database, row.parameters.get_parameter_text("fac_almven"), warehouse);
}

Status new_record_defaults_sercon(NewRecord& row)
{
    return row.write({{"tam", 4}, {"act", 1}, {"forzada", 1}, {"fecha", 1}});
}

Status new_record_defaults_usu(NewRecord& row)
{
    std::string role = row.parameters.get_parameter_text("seg_roldef");
    return role.empty() ? Status::done : row.write({{"rol", role}});
}

Status new_record_defaults_cta(NewRecord& row)
{
    return row.write({{"permin", row.parameters.get_parameter_int("cta_permin")},
                      {"perfac", row.parameters.get_parameter_int("cta_perfac")},
                      {"tipagr", row.parameters.get_parameter_int("cta_agrupar")}});
}

Status new_record_defaults_prvblo(NewRecord& row)
{
    return row.write({{"fec", date_today_cached()}});
}

Status new_record_defaults_iva(NewRecord& row)
{
    const Read<int> purchases =
        find_account_by_code(row.database, row.parameters.get_parameter_text("cuecomiva"));
    const Read<int> sales =
        find_account_by_code(row.database, row.parameters.get_parameter_text("cueveniva"));
    if (!purchases || !sales)
        return Status::failed;
    return row.write({{"abr", translate("I.V.A.")},
                      {"sopded", 1.0},
                      {"repded", 1.0},
                      {"sopide", *purchases},
                      {"sonide", *purchases},
                      {"sreide", *purchases},
                      {"repide", *sales},
                      {"renide", *sales},
                      {"rreide", *sales}});
}

Status new_record_defaults_rec(NewRecord& row)
{
    return row.write({{"valdef", 1}});
}

Status new_record_defaults_dma(NewRecord& row)
{
    return row.write({{"hor", time_now()}});
}

Status new_record_defaults_ina(NewRecord& row)
{
    return row.write({{"fec", row.of_concept("fec")}, {"hor", time_now()}});
}

Status new_record_defaults_dmm(NewRecord& row)
{
    const Read<int> warehouse = default_warehouse(row);
    return warehouse ? row.write({{"hor", time_now()}, {"almide", *warehouse}}) : Status::failed;
}

Status new_record_defaults_pro(NewRecord& row)
{
    ColumnValues values{{"cla", 3}, {"tipven", 1}, {"tipcom", 1}, {"tipinv", 1}, {"tipmov", 1}};
    if (row.parameters.get_parameter_int("ges_lotescom") != 0)
        values.set("tipcns", 1);
    return row.write(values);
}

Status new_record_defaults_tar(NewRecord& row)
{
    return row.write({{"priori", 50}});
}

Status new_record_defaults_hgv(NewRecord& row)
{
    int date = row.of_concept("fec").to_int();
    return row.write({{"ano", date / 10000}, {"mes", date / 100 % 100}});
}

Status new_record_defaults_cal(NewRecord& row)
{
    return row.write(
        {{"fec", row.of_concept("fec")}, {"hor", time_now()}, {"empide", row.database.user().employee}});
}

Status new_record_defaults_emp(NewRecord& row)
{
    return write_with_bank_type(row, {{"numemp", row.database.current_company()}});
}

Status new_record_defaults_obrsup(NewRecord& row)
{
    return row.write({{"supcoe", 1.0}});
}

Status new_record_defaults_acu(NewRecord& row)
{
    return row.write({{"numemp", row.database.current_company()},
                      {"usuemp", row.database.user().code},
                      {"fecemp", date_today_cached()},
                      {"horemp", time_now()}});
}

Status new_record_defaults_htr(NewRecord& row)
{
    return row.write(
        {{"fec", date_current()}, {"hor", time_now()}, {"empreside", row.database.user().employee}});
}

Status new_record_defaults_cat(NewRecord& row)
{
    return row.write({{"moddis", 1}});
}

Status new_record_defaults_bank_type(NewRecord& row)
{
    return write_with_bank_type(row);
}

Status new_record_defaults_k_avr(NewRecord& row)
{
    return write_with_bank_type(row, {{"fecavasol", row.of_concept("fec")}});
}

// A consolidation company takes the next number below 1000 that no company of the database has. Companies
// 7, 1007 and 2007 are consolidated into number 7.
Status new_record_defaults_c_emp(NewRecord& row)
{
    Cvar last;
    std::vector<int> companies;
    if (row.database.query_scalar("select max(numdes) as maxnum from c_emp where numdes<1000", last) != 0 ||
        row.database.query_int_list("select numemp from auxemp union select emp from con", companies) != 0)
        return Status::failed;
    int next = last.to_int() + 1;
    while (std::ranges::any_of(companies, [&](int company) { return company % 1000 == next; }))
        ++next;
    if (next > 999)
        return error_text(translate("No se admiten más de 999 empresas en una base de datos"));
    return row.write({{"numdes", next}});
}

// The rows that belong to every work: its extension and the scopes of works.
Status create_parts_of_work(NewRecord& row, const std::vector<int>& scopes)
{
    if (!row.database.table("obrx").create_record({}, row.id))
        return Status::failed;
    for (int scope : scopes)
        if (!row.database.table("obramb").create_record({{"obride", row.id}, {"ambide", scope}}))
            return Status::failed;
    return Status::done;
}

Status new_record_defaults_obr(NewRecord& row)
{
    constexpr int surcharge = 22;
    CompanyDatabase& database = row.database;
    ParameterCache& parameters = row.parameters;
    std::vector<int> scopes;
    if (database.query_int_list("select ide from auxobramb where nodefecto=0 order by pos", scopes) != 0 ||
        !create_parts_of_work(row, scopes))
        return Status::failed;

    ColumnValues values{{"res", row.of_concept("res")},
                        {"decc", database.quantity_decimals()},
                        {"decr", database.quantity_decimals()},
                        {"decp", database.price_decimals()},
                        {"deci", database.amount_decimals()},
                        {"decmu", parameters.get_parameter_int_or("obr_decmu", -1)},
                        {"decmd", parameters.get_parameter_int_or("obr_decmd", 4)},
                        {"decms", parameters.get_parameter_int_or("obr_decms", 2)},
                        {"mascap", parameters.get_parameter_text("obr_mascap")},
                        {"coegar", parameters.get_parameter_double("obr_garpor")},
                        {"tipimp", parameters.get_parameter_int("obr_imputar")},
                        {"tipgencer", parameters.get_parameter_int("obr_cerctr")}};
    if (!scopes.empty()) {
        values.set("ambact", scopes.front());
        values.set("ambact2", scopes.front());
    }
    Cvar delegation;
    Cvar zone;
    if (database.query_row({"select ide,zonide from auxdel where cod=? and (numemp=? or numemp=0)",
                            database.user().delegation, database.current_company()},
                           {&delegation, &zone}) != 0)
        return Status::failed;
    if (delegation.to_int() != 0)
        values.set("delide", delegation);
    if (zone.to_int() != 0)
        values.set("zonide", zone);
    const Read<int> retention =
        find_concept_by_code(database, parameters.get_parameter_text("obr_garcod"), surcharge);
    if (!retention)
        return Status::failed;
    if (*retention != 0)
        values.set("retide", *retention);
    std::string coefficients;
    if (!parameters.get_parameter_long_text("obr_coestr", coefficients))
        return Status::failed;
    if (!coefficients.empty())
        values.set("coestr", coefficients);
    return row.write(values);
}

struct TableDefaults {
    std::string_view table;
    Status (*write)(NewRecord& row);
};

constexpr TableDefaults defaults[] = {
    {"sercon", new_record_defaults_sercon},
    {"usu", new_record_defaults_usu},
    {"cta", new_record_defaults_cta},
    {"prvblo", new_record_defaults_prvblo},
    {"prvces", new_record_defaults_prvblo},
    {"iva", new_record_defaults_iva},
    {"rec", new_record_defaults_rec},
    {"dma", new_record_defaults_dma},
    {"hpc", new_record_defaults_dma},
    {"ina", new_record_defaults_ina},
    {"dmm", new_record_defaults_dmm},
    {"pro", new_record_defaults_pro},
    {"tar", new_record_defaults_tar},
    {"hgv", new_record_defaults_hgv},
    {"hmo", new_record_defaults_hgv},
    {"obr", new_record_defaults_obr},
    {"cal", new_record_defaults_cal},
    {"emp", new_record_defaults_emp},
    {"can", new_record_defaults_emp},
    {"emx", new_record_defaults_emp},
    {"obrsup", new_record_defaults_obrsup},
    {"auxobrsup", new_record_defaults_obrsup},
    {"acu", new_record_defaults_acu},
    {"htr", new_record_defaults_htr},
    {"htg", new_record_defaults_htr},
    {"cat", new_record_defaults_cat},
    {"k_avr", new_record_defaults_k_avr},
    {"c_emp", new_record_defaults_c_emp},
    {"k_lic", new_record_defaults_bank_type},
    {"ref", new_record_defaults_bank_type},
    {"mie", new_record_defaults_bank_type},
    {"prv", new_record_defaults_bank_type},
    {"fab", new_record_defaults_bank_type},
    {"cli", new_record_defaults_bank_type},
    {"age", new_record_defaults_bank_type},
    {"cob", new_record_defaults_bank_type},
    {"pag", new_record_defaults_bank_type},
    {"rco", new_record_defaults_bank_type},
    {"rpa", new_record_defaults_bank_type},
    {"prc", new_record_defaults_bank_type},
    {"prp", new_record_defaults_bank_type},
    {"prvobrpag", new_record_defaults_bank_type},
    {"cliobrpag", new_record_defaults_bank_type},
    {"defava", new_record_defaults_bank_type},
    {"ava", new_record_defaults_bank_type},
    {"avr", new_record_defaults_bank_type},
};

} // namespace

Status CompanyDatabase::new_record_defaults(const TableRecord& table, int id, const ColumnValues& given)
{
    if (id == 0)
        return Status::done;
    auto found = std::ranges::find(defaults, table.name, &TableDefaults::table);
    if (found == std::end(defaults))
        return Status::done;
    NewRecord row{*this, table, id, given};
    return found->write(row);
}

} // namespace dictionary
