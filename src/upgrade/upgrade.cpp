#include "upgrade/upgrade.hpp"

#include "core/progress.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "database/cursor.hpp"
#include "database/schema/column_changes.hpp"
#include "database/schema/database_creation.hpp"
#include "database/schema/ddl.hpp"
#include "database/schema/table_synchronisation.hpp"

namespace upgrade {

using namespace core;

namespace {

std::string column_query(std::string_view table, std::string_view column)
{
    return text_printf("select [%s] from %s where 1=0", column, table);
}

int copy_rows(const database::TableDefinition& table, const Statement& query)
{
    database::DbCursor row{table.database()};
    if (row.open_cursor(query) != 0)
        return -1;
    for (; !row.at_end(); row.move_next()) {
        ColumnValues values;
        int id = 0;
        for (int i = 0; i < row.field_count(); ++i)
            if (const Cvar& value = row.value_at(i); database::same_name(row.field_name(i), "ide"))
                id = value.to_int();
            else if (!value.is_empty())
                values.set(row.field_name(i), value);
        if (table.create_record(std::move(values), id) == 0)
            return -1;
    }
    return 0;
}

} // namespace

void Upgrade::log(std::string_view text)
{
    trace_printf("VER%s: %s.\n", stamp_, translate(text));
    progress_printf("%s> %s", stamp_, translate(text));
}

void Upgrade::check(std::string_view tables)
{
    const std::vector<std::string> names = split_at(tables, ',');
    const int total = static_cast<int>(names.size());
    for (int done = 0; done < total && !errors_.failure; ++done) {
        std::string table = str_trim(names[done]);
        if (!database.find_table(table))
            continue;
        trace_printf("VER%s: %s: %s.\n", stamp_, table, translate("Chequeo tabla"));
        progress_printf_percent(done, total, "%s> %s %s  (%d / %d)", stamp_, translate("Chequeando tabla"),
                                table, done + 1, total);
        sync(table);
    }
}

void Upgrade::sync(std::string_view table, std::string_view tag)
{
    auto definition = database.find_table(table);
    if (!definition || synchronised_.contains(definition->name()))
        return;
    int result = sync_table_definition(*definition, database::Misfits::expect);
    if (errors_.last == ado::Cause::misfit)
        lacking_an_index_.emplace(definition->name());
    if (report(result, tag))
        synchronised_.emplace(definition->name());
}

bool Upgrade::run(const Statement& statement, std::string_view tag, SqlTrace trace)
{
    synchronised_.clear();
    return report(database.execute_sql(statement, nullptr, trace), tag);
}

void Upgrade::drop_table(std::string_view table)
{
    drop(text_printf("drop table %s", table), table);
}

void Upgrade::drop_index(std::string_view index, std::string_view table)
{
    drop(database::drop_index_sql(table, index, database.engine_type()), index);
}

void Upgrade::drop_column(std::string_view column, std::string_view table)
{
    if (!answers(column_query(table, column)))
        return trace_printf("%s.%s: %s.\n", table, column, translate("No existe"));
    synchronised_.clear();
    report(database::drop_indexed_column(database.table(table), column));
}

void Upgrade::renew_indexes(std::string_view table, database::Regenerate what)
{
    synchronised_.clear();
    report(database::regenerate_indexes(database, what, table), table);
}

// An empty table needs no values: its next check gives it the column.
void Upgrade::add_column(std::string_view table, std::string_view column, std::string_view type,
                         std::string_view source)
{
    if (count(text_printf("select count(*) from %s", table)) == 0)
        return;
    if (!answers(text_printf("select %s from %s", column, table))) {
        log(text_printf("%s %s.%s", translate("Crear campo"), table, column));
        run(text_printf("alter table %s add %s %s", table, column, type),
            text_printf("Crea %s.%s", table, column));
    }
    run_counted(text_printf("%s %s->%s", translate("Actualiza campos"), source, column),
                text_printf("update %s set %s=%s", table, column, source));
}

bool Upgrade::log_count(std::string_view text, int result, int changed)
{
    bool done = report(result, translate(text));
    if (done)
        trace_printf("VER%s: %s.  %s (%d %s).\n", stamp_, translate(text), translate("OK"), changed,
                     translate("registro/s actualizado/s"));
    return done;
}

bool Upgrade::run_counted(std::string_view text, const Statement& statement)
{
    int changed = 0;
    int result = database.execute_sql(statement, &changed);
    return log_count(text, result, changed);
}

bool Upgrade::update_join(std::string_view text, const database::JoinedUpdate& update)
{
    int changed = 0;
    int result = database::update_join(database, update, &changed);
    return log_count(text, result, changed);
}

bool Upgrade::create_rows(std::string_view table, const Statement& query)
{
    return report(copy_rows(database.table(table), query), table);
}

bool Upgrade::answers(const Statement& query)
{
    Cvar value;
    return ask(query, value);
}

int Upgrade::count(const Statement& query)
{
    Cvar value;
    return ask(query, value) ? value.to_int() : 0;
}

bool Upgrade::counts_none(const Statement& query)
{
    Cvar value;
    return ask(query, value) && value.to_int() == 0;
}

bool Upgrade::all_rows_are(std::string_view table, std::string_view condition)
{
    int rows = count(text_printf("select count(*) from %s", table));
    return rows != 0 && rows == count(text_printf("select count(*) from %s where %s", table, condition));
}

std::string Upgrade::with_columns(std::string_view table, std::string_view columns)
{
    if (answers(text_printf("select %s from %s where 1=0", columns, table)))
        return std::string{table};
    std::string list;
    for (const std::string& column : split_at(columns, ','))
        list += (answers(column_query(table, column)) ? "," : ",null as ") + column;
    bool exists = answers(text_printf("select 1 from %s where 1=0", table));
    return text_printf("(select %s from %s)", list.substr(1), exists ? table : "ver where 1=0");
}

} // namespace upgrade
