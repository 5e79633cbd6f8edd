#include "core/error_record.hpp"
#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"
#include "database/cursor.hpp"
#include "database/database.hpp"

namespace database {

using namespace core;

int Database::query_row(const Statement& statement, std::initializer_list<Cvar*> values)
{
    for (Cvar* value : values)
        value->clear();
    DbCursor cursor{*this};
    if (cursor.open_cursor(statement) != 0)
        return -1;
    if (cursor.at_end())
        return 0;
    int column = 0;
    for (Cvar* value : values) {
        if (cursor.read_value_at(column++, *value) != 0)
            return -1;
    }
    return 0;
}

int Database::query_scalar(const Statement& statement, Cvar& value)
{
    return query_row(statement, {&value});
}

namespace {

Cvar value_or_empty(Database& database, const Statement& statement)
{
    Cvar value;
    if (database.query_scalar(statement, value) != 0)
        database.count_failed_read();
    return value;
}

} // namespace

int Database::query_int(const Statement& statement)
{
    return value_or_empty(*this, statement).to_int();
}

double Database::query_double(const Statement& statement)
{
    return value_or_empty(*this, statement).to_double();
}

std::string Database::query_text(const Statement& statement)
{
    return value_or_empty(*this, statement).to_text();
}

int Database::query_values(const Statement& statement, ValueRows& rows)
{
    rows.clear();
    DbCursor cursor{*this};
    if (cursor.open_cursor(statement) != 0)
        return -1;
    rows = cursor.take_rows();
    return 0;
}

namespace {

// Asks for one value of the first row that has a number in a column. The engines that cannot
// stop at the first row count instead, when they may.
Statement first_row_query(EngineType engine, std::string_view wanted, std::string_view table,
                          std::string_view column, int value)
{
    switch (engine) {
    case EngineType::access:
    case EngineType::sql_server:
        return {text_printf("select top 1 %s from %s where [%s]=?", wanted, table, column), value};
    case EngineType::oracle:
        return {text_printf("select %s from %s where [%s]=? and rownum<2", wanted, table, column), value};
    case EngineType::mysql:
    case EngineType::sqlite:
    case EngineType::mariadb:
        return {text_printf("select %s from %s where [%s]=? LIMIT 1", wanted, table, column), value};
    default:
        return {
            text_printf("select %s from %s where [%s]=?", wanted == "1" ? "count(*)" : wanted, table, column),
            value};
    }
}

} // namespace

int Database::row_exists(std::string_view table, std::string_view column, int value)
{
    if (table.empty() || column.empty() || value == 0)
        return 0;
    Cvar found;
    if (query_scalar(first_row_query(engine_type_, "1", table, column, value), found) != 0)
        return -1;
    return found.to_int() > 0 ? 1 : 0;
}

int Database::find_first_id(std::string_view table, std::string_view column, int value)
{
    Cvar id;
    if (query_scalar(first_row_query(engine_type_, "ide", table, column, value), id) != 0)
        return -1;
    return id.to_int();
}

int Database::external_connections(std::vector<std::string>& descriptors)
{
    return query_lists("select distinct dat from cab where cod='gra_cnxext' and dat is not null",
                       descriptors);
}

bool Database::is_free_sqlserver_edition()
{
    if (!is_open()) {
        error_text(translate("La base de datos no está abierta"));
        return false;
    }
    std::string version = query_text("select @@VERSION");
    return version.find("Desktop Engine") != version.npos || version.find("Express Edition") != version.npos;
}

} // namespace database
