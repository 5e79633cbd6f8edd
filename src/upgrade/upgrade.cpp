/*
 * Carries out the actions of an upgrade on the database: synchronising tables with their
 * definitions, running statements, dropping and adding columns, and copying rows. Results go
 * through report or report_check, and errors_ keeps the cause of the last error and whether the
 * upgrade has failed. synchronised_ remembers tables that already match their definition, so that
 * sync can skip them; run, drop_column and renew_indexes empty it because they may change a table.
 * An update that fails because of the values in some rows is repeated by ranges of rows.
 */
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
    // The condition is never true, so no row is read: the query works or fails depending on
    // whether the column exists.
    return text_printf("select [%s] from %s where 1=0", column, table);
}

Status copy_row(const database::DbCursor& row, const database::TableDefinition& table)
{
    ColumnValues values;
    int id = 0;
    // ide is passed apart, as the id of the record. A query without a field of that name leaves it
    // at 0. Empty values are not set at all.
    for (int i = 0; i < row.field_count(); ++i)
        if (const Cvar& value = row.value_at(i); database::same_name(row.field_name(i), "ide"))
            id = value.to_int();
        else if (!value.is_empty())
            values.set(row.field_name(i), value);
    return table.create_record(std::move(values), id);
}

} // namespace

std::string row_name(std::string_view table, int id)
{
    return text_printf("%s (ide=%d)", table, id);
}

void Upgrade::log(std::string_view text)
{
    trace_printf("VER%s: %s.\n", stamp_, translate(text));
    progress_printf("%s> %s", stamp_, translate(text));
}

void Upgrade::check(std::string_view tables)
{
    const std::vector<std::string> names = split_at(tables, ',');
    const int total = static_cast<int>(names.size());
    // Stops at the first failure. Names unknown to the dictionary are skipped but still counted:
    // of three with the second unknown, progress shows 1 / 3 and then 3 / 3.
    for (int done = 0; done < total && !errors_.failure; ++done) {
        std::string table = str_trim(names[done]);
        if (!database.find_table(table))
            continue;
        trace_printf("VER%s: %s: %s.\n", stamp_, table, translate("Chequeo tabla"));
        progress_printf_percent(done, total, "%s> %s %s  (%d / %d)", stamp_, translate("Chequeando tabla"),
                                table, done + 1, total);
        sync(table);
    }
    put_broken_triggers_aside();
}

void Upgrade::sync(std::string_view table, std::string_view tag)
{
    auto definition = database.find_table(table);
    if (!definition || synchronised_.contains(definition->name()))
        return;
    const Status result = sync_table_definition(*definition, database::Misfits::expect);
    if (errors_.last == ado::Cause::misfit)
        held_back_by_rows_.emplace(definition->name());
    if (report_check(result, tag))
        synchronised_.emplace(definition->name());
}

// The engine had nothing against it: a value of a column could not be read as one of its new type.
bool Upgrade::report_check(Status result, std::string_view tag)
{
    if (!result && errors_.last == ado::Cause::none && !errors_.failure &&
        progress_text(tag) == 0) // nobody has interrupted it
        errors_.last = ado::Cause::misfit;
    return report(result, tag);
}

bool Upgrade::run(const Statement& statement, std::string_view tag, SqlTrace trace)
{
    // Emptied before the statement and whatever its result, since it may alter a table already
    // marked as synchronised.
    synchronised_.clear();
    int changed = 0;
    return change_rows(statement, tag, changed, trace);
}

bool Upgrade::change_rows(const Statement& statement, std::string_view tag, int& changed, SqlTrace trace)
{
    if (database.execute_sql(statement, &changed, trace) == 0)
        return report(Status::done);
    const RangedUpdate update{statement};
    // Repeating by ranges helps only when values did not fit, and only for an update whose table
    // could be recognised. Anything else is reported as failed.
    if (errors_.last != ado::Cause::misfit || update.table().empty())
        return report(Status::failed, tag);
    // Each range adds its own rows to the total: ranges that change 40 and 2 give 42.
    return convert_rows(update.table(), "", [&](int first, int last) {
        int part = 0;
        int result = database.execute_sql(update.of_rows(first, last), &part);
        changed += part;
        return result;
    });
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
    // A column that has already gone is noted and is no error, which lets an interrupted step be
    // repeated.
    if (!answers(column_query(table, column)))
        return trace_printf("%s.%s: %s.\n", table, column, translate("No existe"));
    synchronised_.clear();
    report_check(database::drop_indexed_column(database.table(table), column), {});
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
    // count also gives 0 when the query cannot be answered, so a table that does not exist ends
    // here too.
    if (count(text_printf("select count(*) from %s", table)) == 0)
        return;
    if (!answers(text_printf("select %s from %s", column, table))) {
        log(text_printf("%s %s.%s", translate("Crear campo"), table, column));
        run(text_printf("alter table %s add %s %s", table, column, type),
            text_printf("Crea %s.%s", table, column));
        put_broken_triggers_aside();
    }
    // Runs even if the column was there before, so a repeated run writes the source over whatever
    // the column holds.
    run_counted(text_printf("%s %s->%s", translate("Actualiza campos"), source, column),
                text_printf("update %s set %s=%s", table, column, source));
}

bool Upgrade::run_counted(std::string_view text, const Statement& statement)
{
    // Unlike run, this leaves synchronised_ alone; statements that alter a table belong in run.
    int changed = 0;
    bool done = change_rows(statement, translate(text), changed);
    if (done)
        trace_printf("VER%s: %s.  %s (%d %s).\n", stamp_, translate(text), translate("OK"), changed,
                     translate("registro/s actualizado/s"));
    return done;
}

bool Upgrade::update_join(std::string_view text, const database::JoinedUpdate& update)
{
    return run_counted(text, joined_update_statement(update, database.engine_type()));
}

bool Upgrade::create_rows(std::string_view table, const Statement& query)
{
    database::DbCursor row{database};
    if (!report(row.open_cursor(query), table))
        return false;
    bool has_all = true;
    for (; !row.at_end(); row.move_next()) {
        std::string name = text_printf("%s (%s=%s)", table, row.field_name(0), row.value_at(0).to_text());
        // A row that fails does not stop the rest, but makes the result false, and callers then
        // keep the source columns.
        has_all &= convert_row(name, [&] { return copy_row(row, database.table(table)); });
    }
    return has_all;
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
    // Not the same as count being 0: a query that fails gives false here.
    return ask(query, value) && value.to_int() == 0;
}

bool Upgrade::all_rows_are(std::string_view table, std::string_view condition)
{
    int rows = count(text_printf("select count(*) from %s", table));
    // An empty table gives false, and so does a query that fails, as it counts 0.
    return rows != 0 && rows == count(text_printf("select count(*) from %s where %s", table, condition));
}

std::string Upgrade::with_columns(std::string_view table, std::string_view columns)
{
    if (answers(text_printf("select %s from %s where 1=0", columns, table)))
        return std::string{table};
    std::string list;
    // With cnx missing, ide,wsurl,cnx becomes ide,wsurl,null as cnx. The names are not trimmed, so
    // write them without blanks.
    for (const std::string& column : split_at(columns, ','))
        list += (answers(column_query(table, column)) ? "," : ",null as ") + column;
    bool exists = answers(text_printf("select 1 from %s where 1=0", table));
    // substr drops the leading comma. If the table itself is missing, the nulls are selected from
    // ver without any row, so the query around it still works and finds nothing.
    return text_printf("(select %s from %s)", list.substr(1), exists ? table : "ver where 1=0");
}

} // namespace upgrade
