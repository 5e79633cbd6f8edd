#include "database/schema/own_objects.hpp"

#include "ado/sql_tokens.hpp"
#include "core/error_record.hpp"
#include "core/text/text_search.hpp"
#include "core/translation/translation.hpp"
#include "database/schema/column_changes.hpp"

namespace database {

using namespace core;

namespace {

std::string quoted(std::string_view name, char quote)
{
    return quote + str_replace(name, std::string(1, quote), std::string(2, quote)) + quote;
}

// Whether a statement can run, which "explain" finds out without running it.
Verdict can_run(Database& database, const std::string& statement)
{
    Cerror_mute expected;
    if (database.execute_sql("explain " + statement) == 0)
        return Verdict::allowed;
    return database.connection()->cause() == ado::Cause::missing ? Verdict::refused : Verdict::failed;
}

int drop_objects(Database& database, std::string_view which, std::vector<std::string>& statements)
{
    std::vector<std::string> kinds, names, texts;
    if (database.query_lists(
            text_printf("select type,name,sql from sqlite_schema where %s order by type desc", which), kinds,
            names, texts) != 0)
        return -1;
    for (std::size_t i = 0; i < names.size(); ++i) // a view takes its triggers along
        if (database.execute_sql(text_printf("drop %s if exists %s", kinds[i], quoted(names[i], '"'))) != 0)
            return -1;
    std::ranges::move(texts, std::back_inserter(statements));
    return 0;
}

std::string views_of(const Database& database)
{
    return database.engine_type() == EngineType::sqlite
               ? "select name from sqlite_schema where type='view'"
               : "select table_name from information_schema.views where table_schema=database()";
}

} // namespace

int create_objects(Database& database, const std::vector<std::string>& statements)
{
    for (const std::string& statement : statements) // a trigger goes with its table
        if (database.execute_sql(statement) != 0 && database.connection()->cause() != ado::Cause::missing)
            return -1;
    return 0;
}

int without_objects(Database& database, std::string_view which, const std::function<int()>& change)
{
    std::vector<std::string> statements;
    if (database.engine_type() != EngineType::sqlite)
        return change();
    return drop_objects(database, which, statements) == 0 && change() == 0
               ? create_objects(database, statements)
               : -1;
}

int read_refusing_tables(Database& database, std::vector<std::string>& tables)
{
    std::vector<std::string> names, columns;
    tables.clear();
    if (database.engine_type() != EngineType::sqlite)
        return 0;
    if (database.query_lists("select name,(select group_concat('\"'||name||'\"=0') from"
                             " pragma_table_info(t.name)) from sqlite_schema t where type='table' and name in"
                             " (select tbl_name from sqlite_schema where type='trigger')",
                             names, columns) != 0)
        return -1;
    for (std::size_t i = 0; i < names.size(); ++i) {
        const std::string table = quoted(names[i], '"');
        for (const std::string& statement :
             {text_printf("update %s set %s", table, columns[i]), "delete from " + table,
              text_printf("insert into %s default values", table)})
        {
            const Verdict verdict = can_run(database, statement);
            if (verdict == Verdict::failed)
                return -1;
            if (verdict == Verdict::refused && (tables.empty() || tables.back() != names[i]))
                tables.push_back(names[i]);
        }
    }
    return 0;
}

int drop_broken_triggers(Database& database, std::vector<std::string>& statements)
{
    std::vector<std::string> tables;
    if (read_refusing_tables(database, tables) != 0)
        return -1;
    std::string names;
    for (const std::string& table : tables)
        names += (names.empty() ? "" : ",") + quoted(table, '\'');
    return tables.empty() ? 0
                          : drop_objects(database, text_printf("type='trigger' and tbl_name in (%s)", names),
                                         statements);
}

std::string triggers_around(Database& database, std::string_view statement)
{
    std::vector<std::string> names, tables;
    if (!is_mysql(database.engine_type()) ||
        database.query_lists("select trigger_name,event_object_table from information_schema.triggers where"
                             " trigger_schema=database()",
                             names, tables) != 0)
        return {};
    std::string list;
    const ado::SqlTokens tokens{statement};
    for (std::size_t i = 0; i < names.size(); ++i)
        if (tokens.has_name(tables[i]))
            list += (list.empty() ? "" : ", ") + names[i];
    return list;
}

Status trace_broken_objects(Database& database)
{
    std::vector<std::string> views, tables;
    if (database.engine_type() != EngineType::sqlite && !is_mysql(database.engine_type()))
        return Status::done;
    if (database.query_lists(views_of(database), views) != 0 || read_refusing_tables(database, tables) != 0)
        return Status::failed;
    for (const std::string& view : views) {
        Cvar value; // in a query, MariaDB would get the name in small letters
        if (database.query_scalar(is_mysql(database.engine_type())
                                      ? text_printf("show columns from [%s]", view)
                                      : text_printf("select 1 from [%s] where 1=0", view),
                                  value) != 0)
            trace_printf("%s: %s: %s\n", translate("AVISO"), translate("Ya no funciona la vista"), view);
    }
    for (const std::string& table : tables)
        trace_printf("%s: %s: %s\n", translate("AVISO"),
                     translate("Un disparador que ya no funciona impide modificar la tabla"), table);
    return Status::done;
}

Verdict may_drop_column(const TableDefinition& table, std::string_view column)
{
    Database& database = table.database();
    std::vector<std::string> names, statements;
    if (!is_mysql(database.engine_type()))
        return Verdict::allowed;
    if (database.query_lists("select trigger_name,concat(event_object_table,' ',action_statement) from"
                             " information_schema.triggers where trigger_schema=database()",
                             names, statements) != 0)
        return Verdict::failed;
    for (std::size_t i = 0; i < names.size(); ++i)
        if (const ado::SqlTokens statement{statements[i]};
            statement.has_name(table.name()) && statement.has_name(column))
        {
            error_printf("%s.%s: %s: %s", table.name(), column, translate("La necesita el disparador"),
                         names[i]);
            return Verdict::refused;
        }
    return Verdict::allowed;
}

} // namespace database
