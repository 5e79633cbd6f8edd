#include "database/schema/column_changes.hpp"

#include "core/error_record.hpp"
#include "core/progress.hpp"
#include "core/text/text.hpp"
#include "core/text/text_search.hpp"
#include "core/translation/translation.hpp"
#include "database/savepoint.hpp"
#include "database/schema/column_replacement.hpp"
#include "database/schema/own_objects.hpp"
#include "database/schema/table_catalogue.hpp"

namespace database {

using namespace core;

void trace_warning()
{
    trace_printf("%s: %s\n", translate("AVISO"), str_flatten_lines(last_error().message));
}

int warn_or_fail(const Database& database)
{
    if (is_one_of(database.connection()->cause(), ado::Cause::none, ado::Cause::failure))
        return -1;
    trace_warning();
    return 0;
}

ColumnStorage storage_of(const Database& database)
{
    return {.decimal = database.uses_decimal_columns()};
}

namespace {

// SQLite would then also drop it from under a trigger.
int drop_without_objects(const TableDefinition& table, std::string_view column,
                         const std::function<int()>& drop)
{
    Database& database = table.database();
    return change_wholly(database, [&] {
        std::vector<std::string> refusing_before, refusing;
        if (read_refusing_tables(database, refusing_before) != 0 ||
            without_objects(database, views_and_triggers, drop) != 0 ||
            read_refusing_tables(database, refusing) != 0)
            return -1;
        return refusing == refusing_before
                   ? 0
                   : error_printf("%s.%s: %s", table.name(), column, translate("La necesita un disparador"));
    });
}

} // namespace

int drop_column(const TableDefinition& table, std::string_view column, SqlTrace trace)
{
    Database& database = table.database();
    const EngineType engine = database.engine_type();
    std::string statement = drop_column_sql(table.name(), column, engine);
    auto drop = [&] { return database.execute_sql(statement, nullptr, trace); };
    if (drop() == 0)
        return 0;
    if (engine == EngineType::sqlite && database.connection()->cause() == ado::Cause::in_the_way)
        return drop_without_objects(table, column, drop);
    if (engine != EngineType::sql_server || drop_default_constraint(table, column) != 0)
        return -1;
    return drop();
}

int drop_indexed_column(const TableDefinition& table, std::string_view column)
{
    Database& database = table.database();
    std::vector<ReportedIndex> indexes;
    if (may_drop_column(table, column) != Verdict::allowed || read_indexes_of(table, column, indexes) != 0)
        return -1;
    for (const ReportedIndex& index : indexes)
        if (database.execute_sql(drop_index_sql(table.name(), index.name, database.engine_type()), nullptr,
                                 SqlTrace::on) != 0)
            return -1;
    return drop_column(table, column, SqlTrace::on);
}

std::string default_constraint_name(const TableDefinition& table, std::string_view column)
{
    return table.database().query_text(Statement{
        "select d.name from sysobjects t inner join syscolumns c on c.id=t.id inner join sysobjects d on "
        "d.id=c.cdefault where t.name=? and c.name=?",
        table.name(), column});
}

int drop_default_constraint(const TableDefinition& table, std::string_view column)
{
    std::string constraint = default_constraint_name(table, column);
    if (constraint.empty())
        return 0;
    return table.database().execute_sql(text_printf("ALTER TABLE %s DROP %s", table.name(), constraint),
                                        nullptr, SqlTrace::on);
}

namespace {

int fill_null_values_of(const TableDefinition& table, const FieldRecord& field)
{
    std::string_view literal = default_literal(field.type);
    if (literal == "NULL")
        return 0;
    Database& database = table.database();
    std::string condition = text_printf("where [%s] is null", field.name);
    Cvar nulls;
    if (database.query_scalar(text_printf("select count(*) from %s %s", table.name(), condition), nulls) != 0)
        return -1;
    if (nulls.to_int() == 0)
        return 0;
    trace_printf("%s.%s %s (%d) <- %s  ", table.name(), field.name, translate("Tiene filas con valor NULL"),
                 nulls.to_int(), literal);
    int changed = 0;
    if (database.execute_sql(
            text_printf("update %s set [%s]=%s %s", table.name(), field.name, literal, condition),
            &changed) != 0)
        return -1;
    trace_printf("[%d %s]\n", changed, translate("Cambios realizados"));
    return 0;
}

} // namespace

int fill_null_values(const TableDefinition& table, WorkStep step, std::string_view column)
{
    if (!table.database().is_open())
        return error_text(translate("No hay edición"));
    int count = static_cast<int>(table.record().fields.size());
    int done = 0;
    for (const FieldRecord& field : table.record().fields) {
        int percent = ++done * 100 / count;
        if (!column.empty() && !same_name(field.name, column))
            continue;
        std::string progress = step.count > 0 ? text_printf("%s %s (%d / %d) %d %%", translate("Tabla"),
                                                            table.name(), step.number, step.count, percent)
                                              : text_printf("%s  %d %%", table.name(), percent);
        if (progress_text(progress, done, count) != 0)
            return error_text(translate("Proceso cancelado"));
        if (fill_null_values_of(table, field) != 0)
            return -1;
    }
    return 0;
}

int change_column(const TableDefinition& table, const FieldRecord& field)
{
    Database& database = table.database();
    EngineType engine = database.engine_type();
    if (engine == EngineType::sqlite)
        return replace_column(table, field, [&](const FieldRecord& replacement) {
            // A binary column there makes a number of a text that looks like one.
            return copy_in_one_statement(table, field, replacement,
                                         field.type == FieldType::binary
                                             ? text_printf("CAST([%s] AS BLOB)", field.name)
                                             : text_printf("[%s]", field.name));
        });

    std::string statement = change_column_sql(table.name(), field, engine, storage_of(database));
    auto change = [&] { return database.execute_sql(statement, nullptr, SqlTrace::on); };
    if (change() == 0)
        return 0;
    if (engine != EngineType::sql_server)
        return -1;
    // There the default and the index of a column stand in the way.
    if (drop_default_constraint(table, field.name) != 0)
        trace_warning();
    if (change() == 0)
        return 0;
    std::string reason = last_error().message;
    if (database.execute_sql(
            drop_index_sql(table.name(), text_printf("%s_%s", table.name(), field.name), engine)) != 0)
        return error_text(reason);
    return change();
}

} // namespace database
