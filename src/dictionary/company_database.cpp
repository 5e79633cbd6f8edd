/*
 * Answers what depends on the current company, its settings and the engine: which rows a query may
 * see, where new numbers come from and what things are called. Most answers are worked out afresh
 * from the cached settings at each call, so they follow set_current_company, which loads the
 * settings again when the company changes.
 */
#include "dictionary/company_database.hpp"

#include "core/text/text.hpp"
#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/company_schema.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/scope_texts.hpp"

#include <algorithm>

namespace dictionary {

using namespace core;
using database::same_name;

namespace {

// Tables of a system database, which has these alone.
constexpr std::string_view system_tables[] = {
    "ver",    "cab",    "con",       "rcc",       "car",    "arc",    "log",    "logtmp", "blo",
    "usu",    "auxemp", "usucon",    "avienv",    "avirec", "pttar",  "logtar", "siscnx", "sisemp",
    "sisapl", "sisusu", "sisusuemp", "sisusuapl", "divmon", "divcam", "ini"};

constexpr std::string_view auxiliary_tables[] = {"clf", "mar", "agu", "cnt", "dep", "mac", "amo"};

bool is_among(std::span<const std::string_view> names, std::string_view name)
{
    return std::ranges::any_of(names, [&](std::string_view other) { return same_name(other, name); });
}

} // namespace

CompanyDatabase::CompanyDatabase()
    : Database(company_schema)
{
}

Status CompanyDatabase::set_current_company(int company)
{
    const int before = current_company();
    const int former = company_;
    company_ = company;
    // With a single company current_company() is 0 before and after, so the number is kept but
    // nothing is loaded again.
    if (current_company() == before)
        return Status::done;
    subtypes_.clear();
    if (parameters_.load_settings())
        return Status::done;
    company_ = former; // whose settings are still there
    return Status::failed;
}

Statement CompanyDatabase::company_filter(std::string_view alias, SharedRows shared) const
{
    // An empty statement can be added to a condition without changing it. The others begin with "
    // and", so a condition must stand before them, and each brings one value for its one
    // placeholder.
    if (!is_multi_company())
        return "";
    if (shared == SharedRows::leave_out)
        return {text_printf(" and %s.emp=?", alias), current_company()};
    return {text_printf(" and (%s.emp=? or %s.emp=0)", alias, alias), current_company()};
}

bool CompanyDatabase::uses_sequences() const
{
    // The two settings work in opposite ways: with both at 0, Oracle uses sequences and SQL Server
    // does not.
    switch (engine_type()) {
    case EngineType::sql_server:
        return settings().uses_sequences != 0;
    case EngineType::oracle:
        return settings().avoids_sequences == 0;
    default:
        return false;
    }
}

bool CompanyDatabase::uses_id_counter_table() const
{
    return engine_type() != EngineType::oracle && settings().uses_id_counter_table != 0;
}

int CompanyDatabase::document_sequence_digits() const
{
    bool has_sequences = is_one_of(engine_type(), EngineType::sql_server, EngineType::oracle);
    return has_sequences ? settings().document_sequence_digits : 0;
}

bool CompanyDatabase::is_system_table(std::string_view name) const
{
    return is_among(system_tables, name);
}

bool CompanyDatabase::is_auxiliary_table(std::string_view name) const
{
    // substr stops at the end of a name shorter than 3 characters, so such names need no check of
    // their own.
    return same_name(name.substr(0, 3), "aux") || is_among(auxiliary_tables, name);
}

Statement CompanyDatabase::code_condition(const TableRecord& table, std::string_view code)
{
    if (!table.has_private_rows)
        return Database::code_condition(table, code);
    // The parameter is the table's name with "_priv". When it is 0, rows with numemp 0 are found
    // besides the company's own. With a single company current_company() is 0, and both conditions
    // come down to numemp=0.
    bool own_rows_only = parameters_.get_parameter_int(text_printf("%s_priv", table.name)) != 0;
    return {own_rows_only ? "cod=? and numemp=?" : "cod=? and (numemp=0 or numemp=?)", code,
            current_company()};
}

Read<int> CompanyDatabase::default_bank_type()
{
    return table("auxcueban").find_id_by_code(parameters_.get_parameter_text("cyp_bantip"));
}

std::string CompanyDatabase::concept_type_name(int type) const
{
    // Mode 0 takes the first name, 2 the second and any other number the third: a sales unit is
    // "Unidad de venta" at 0, "Local" at 2 and "Inmueble" at 1.
    auto choose = [](int mode, const char* none, const char* second, const char* other) {
        return translate(mode == 0 ? none : mode == 2 ? second : other);
    };
    if (type == type_code::promotion)
        return choose(settings().works_rental_mode, "Promoción", "Centro", "Edificio");
    if (type == type_code::sales_unit)
        return choose(settings().sale_units_rental_mode, "Unidad de venta", "Local", "Inmueble");
    if (type == type_code::work && settings().works_project_mode != 0)
        return translate("Proyecto");
    if (type == type_code::work_guarantee && settings().works_project_mode != 0)
        return translate("Aval / Fianza del proyecto");
    const ConceptType* known = find_concept_type(type);
    // These are the types whose name does not depend on the settings, or whose setting is 0. An
    // unknown type gets an empty name.
    return known ? translate(known->name) : std::string{};
}

std::string CompanyDatabase::record_caption(const TableRecord& table, int id)
{
    if (table.name != "obrparpre")
        return {};
    if (id == 0)
        return "1";
    Cvar phase;
    Cvar code;
    Cvar description;
    // The left join keeps the phase even when the row has no matching scope; code and description
    // then come back without a value.
    query_row(
        {"select p.fas,a.cod,a.res from obrparpre p left join auxobramb a on a.ide=p.amb where p.ide=?", id},
        {&phase, &code, &description});
    return text_printf("%s: %d   %s: %s · %s", translate("FASE"), phase.to_int(), translate("AMBITO"),
                       code.to_text(), translate_scope_text(description.to_text()));
}

} // namespace dictionary
