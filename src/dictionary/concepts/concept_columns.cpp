#include "dictionary/concepts/concept_columns.hpp"

#include "core/text/text_printf.hpp"
#include "database/cursor.hpp"
#include "dictionary/concepts/concept_types.hpp"

namespace dictionary {

using namespace core;

namespace {

Cvar column(CompanyDatabase& database, int id, std::string_view name)
{
    return database.table("con").column(id, name);
}

} // namespace

std::string concept_code(CompanyDatabase& database, int id)
{
    return column(database, id, "cod").to_text();
}

std::string concept_description(CompanyDatabase& database, int id)
{
    return column(database, id, "res").to_text();
}

int concept_date(CompanyDatabase& database, int id)
{
    return column(database, id, "fec").to_int();
}

int concept_type(CompanyDatabase& database, int id)
{
    return column(database, id, "tip").to_int();
}

Status read_concept_type(CompanyDatabase& database, int id, int& type)
{
    Cvar value;
    Status status = database.table("con").read_column(id, "tip", value);
    type = value.to_int();
    return status;
}

int concept_company(CompanyDatabase& database, int id)
{
    return column(database, id, "emp").to_int();
}

std::string concept_code_and_description(CompanyDatabase& database, int id)
{
    Cvar code;
    Cvar description;
    if (id == 0)
        return {};
    if (!database.table("con").read_by_id(id, "cod,res", {&code, &description}))
        database.count_failed_read();
    return text_printf("%s · %s", code.to_text(), description.to_text());
}

Status read_code_and_description(CompanyDatabase& database, std::string_view table, int id, std::string& code,
                                 std::string& description)
{
    if (id == 0 || table.empty())
        return Status::done;
    database::ValueRows rows;
    int result = database.query_values({text_printf("select cod,res from %s where ide=?", table), id}, rows);
    bool exists = rows.size() == 1;
    code = exists ? rows[0][0].to_text() : "?";
    description = exists ? rows[0][1].to_text() : text_printf("¿%d?", id);
    return result;
}

TableDefinition table_of_concept_type(CompanyDatabase& database, int type)
{
    const ConceptType* known = find_concept_type(type);
    return database.table(known ? known->table : "con");
}

Status read_concept_subtype_record(CompanyDatabase& database, int id, database::DbCursor& row)
{
    int type = 0;
    if (!read_concept_type(database, id, type))
        return Status::failed;
    const ConceptType* known = type == 0 ? nullptr : find_concept_type(type);
    return known ? database.table(known->table).open_by_id(id, row) : Status::done;
}

Status read_concept_subtype_column(CompanyDatabase& database, int id, std::string_view column, Cvar& value)
{
    value.clear();
    int type = 0;
    if (!read_concept_type(database, id, type))
        return Status::failed;
    if (type == 0)
        return Status::done;
    TableDefinition table = table_of_concept_type(database, type);
    return table.record().find_field(column) ? table.read_column(id, column, value) : Status::done;
}

Cvar concept_subtype_column(CompanyDatabase& database, int id, std::string_view column)
{
    Cvar value;
    if (!read_concept_subtype_column(database, id, column, value))
        database.count_failed_read();
    return value;
}

Status mark_row_modified(const TableDefinition& table, int id)
{
    return table.write_column(id, "tiemod", 0);
}

} // namespace dictionary
