#include "database/schema/table_synchronisation.hpp"

#include "core/error_record.hpp"
#include "core/progress.hpp"
#include "core/system/stopwatch.hpp"
#include "core/text/characters.hpp"
#include "core/text/text_search.hpp"
#include "core/translation/translation.hpp"
#include "database/schema/automatic_indexes.hpp"
#include "database/schema/column_changes.hpp"
#include "database/schema/column_replacement.hpp"
#include "database/schema/database_creation.hpp"
#include "database/schema/oracle_numbers.hpp"
#include "database/schema/table_storage.hpp"

namespace database {

using namespace core;

namespace {

bool is_empty_text_null(EngineType engine)
{
    return engine == EngineType::oracle || is_mysql(engine);
}

struct IndexStatement {
    std::string name;
    std::string create;
    bool is_unique = false;
};

std::vector<IndexStatement> missing_indexes(const TableDefinition& table,
                                            const std::vector<ReportedIndex>& existing)
{
    std::vector<IndexStatement> missing;
    for (const std::string& statement :
         automatic_index_statements(table.record(), table.database().engine_type()))
    {
        constexpr std::string_view before = " INDEX ";
        const std::size_t begin = statement.find(before) + before.size();
        const std::string name = statement.substr(begin, statement.find(' ', begin) - begin);
        if (std::ranges::none_of(existing,
                                 [&](const ReportedIndex& index) { return same_name(index.name, name); }))
            missing.push_back({name, statement, statement.starts_with("CREATE UNIQUE")});
    }
    return missing;
}

class Synchronisation {
public:
    Synchronisation(const TableDefinition& table, Misfits misfits)
        : table_(table)
        , database_(table.database())
        , engine_(database_.engine_type())
        , storage_(storage_of(database_))
        , misfits_(misfits)
    {
    }

    int run()
    {
        std::vector<ReportedColumn> columns;
        std::vector<ReportedIndex> indexes;
        if (read_reported_columns(table_, columns) != 0)
            return -1;
        for (const FieldRecord& field : table_.record().fields) {
            auto reported = std::ranges::find_if(
                columns, [&](const ReportedColumn& column) { return same_name(column.name, field.name); });
            if (reported == columns.end())
                add_column(field);
            else
                check_column(field, *reported);
        }
        if (read_reported_indexes(table_, indexes) != 0)
            return -1;
        for (const IndexStatement& index : missing_indexes(table_, indexes))
            add_index(index);
        return first_failure_.empty() ? 0 : error_text(first_failure_);
    }

private:
    int run(const std::string& statement) { return database_.execute_sql(statement, nullptr, SqlTrace::on); }

    // The other columns and indexes do not depend on it.
    void note_failure(PrintfFormat<std::string> format = "ERROR (%s)\n")
    {
        trace_printf(format, last_error().message);
        if (first_failure_.empty())
            first_failure_ = last_error().message;
    }

    void add_column(const FieldRecord& field)
    {
        trace_printf("%s.%s: Campo no existe. Se va a crear...", table_.name(), field.name);
        if (run(add_column_sql(table_.name(), field, engine_, storage_)) != 0)
            return note_failure();
        trace_text("Creado.\n");
        if (field.type == FieldType::text && is_empty_text_null(engine_))
            return;
        if (fill_null_values(table_, {}, field.name) != 0) {
            trace_text(translate("ERROR chequeo campos null") + ": ");
            note_failure("%s\n");
        }
    }

    void check_column(const FieldRecord& field, const ReportedColumn& reported)
    {
        OracleNumbers numbers = oracle_numbers_of(field, reported, engine_, storage_);
        if (numbers != OracleNumbers::kept || column_differs(field, reported, engine_, storage_) ||
            counts_bytes(field, reported))
            convert_column(field, reported, numbers);
        if (engine_ == EngineType::sql_server && default_constraint_name(table_, field.name).empty())
            add_default_constraint(field);
    }

    // The lengths of Oracle's texts may count bytes.
    bool counts_bytes(const FieldRecord& field, const ReportedColumn& reported) const
    {
        if (engine_ != EngineType::oracle || reported.type != FieldType::text)
            return false;
        return !database_
                    .query_text(Statement{
                        "select char_used from dba_tab_columns where column_name=? and table_name=?",
                        str_upper(field.name), str_upper(table_.name())})
                    .starts_with('C');
    }

    void convert_column(const FieldRecord& field, const ReportedColumn& reported, OracleNumbers numbers)
    {
        std::string type = sql_column_type(field.type, field.length, engine_, storage_);
        std::string old_type = sql_column_type(reported.type, reported.length, engine_, storage_);
        trace_printf("%s.%s: Definición de campo: Tipo o tamaño de campo distinto de actual (%d.%d[%s] <> "
                     "%d.%d[%s] {Schema %d.%d})...\n",
                     table_.name(), field.name, static_cast<int>(field.type), field.length, type,
                     static_cast<int>(reported.type), reported.length, old_type,
                     static_cast<int>(reported.data_type), reported.scale);
        if (needs_another_column(field.type, reported.type) || needs_another_column(type, old_type)) {
            if (convert_long_column(table_, field, reported.type) != 0)
                return note_failure("ERROR AL CONVERTIR(%s)\n");
        } else if (change_column(table_, field) != 0 &&
                   (numbers == OracleNumbers::kept || convert_oracle_numbers(table_, field, numbers) != 0))
        {
            return note_refusal();
        }
        trace_text("Modificado correctamente.\n");
    }

    bool needs_another_column(FieldType type, FieldType old_type) const
    {
        auto between = [&](FieldType one, FieldType other) {
            return (type == one && old_type == other) || (type == other && old_type == one);
        };
        return between(FieldType::text, FieldType::memo) || between(FieldType::text, FieldType::binary) ||
               (is_empty_text_null(engine_) && between(FieldType::text, FieldType::integer));
    }

    bool needs_another_column(std::string_view type, std::string_view old_type) const
    {
        return engine_ == EngineType::sql_server &&
               ((type == "FLOAT" && old_type == "INTEGER") || (type == "INTEGER" && old_type == "FLOAT"));
    }

    void add_default_constraint(const FieldRecord& field)
    {
        trace_printf("%s.%s: Campo sin DEFAULT. Se debe crear ...", table_.name(), field.name);
        std::string statement =
            text_printf("ALTER TABLE %s ADD CONSTRAINT DF_%s_%s DEFAULT (%s) FOR [%s]", table_.name(),
                        table_.name(), field.name, default_literal(field.type), field.name);
        if (database_.execute_sql(statement) == 0)
            trace_text("Creado OK\n");
        else
            note_failure("ERROR %s\n");
    }

    void add_index(const IndexStatement& index)
    {
        trace_printf("%s: Índice no existe (%s). Se va a crear...", table_.name(), index.name);
        bool may_misfit = misfits_ == Misfits::expect && index.is_unique;
        if (database_.execute_sql(index.create, nullptr, may_misfit ? SqlTrace::off : SqlTrace::on) == 0)
            return trace_text("Creado.\n");
        const bool rows_are_alike = misfits_ != Misfits::expect && index.is_unique &&
                                    database_.connection()->cause() == ado::Cause::misfit;
        note_refusal();
        if (rows_are_alike)
            list_rows_that_are_alike(index);
    }

    // Somebody has to tell them apart before the index can be made.
    void list_rows_that_are_alike(const IndexStatement& index)
    {
        if (!table_.record().find_field("ide"))
            return;
        std::string columns = index.create.substr(index.create.find('(') + 1);
        columns.pop_back();
        ValueRows groups;
        if (database_.query_values(
                text_printf("select count(*),min(ide),max(ide),%s from %s where %s is not null group by %s"
                            " having count(*)>1 order by min(ide)",
                            columns, table_.name(), str_replace(columns, ",", " is not null and "), columns),
                groups) != 0)
            return note_failure();
        for (const std::vector<Cvar>& group : groups) {
            std::string values;
            for (std::size_t i = 3; i < group.size(); ++i)
                values += (i == 3 ? "" : "|") + group[i].to_text();
            trace_printf("  %s: %s: [%s] (%d, ide=%d...%d)\n", index.name, translate("Filas repetidas"),
                         values, group[0].to_int(), group[1].to_int(), group[2].to_int());
        }
    }

    // A table keeps a wider column, or lacks an index, as long as its rows do not fit.
    void note_refusal()
    {
        if (misfits_ == Misfits::expect && database_.connection()->cause() == ado::Cause::misfit)
            trace_printf("%s.\n", translate("Sus filas aún no lo permiten"));
        else if (warn_or_fail(database_) != 0)
            note_failure();
    }

    const TableDefinition& table_;
    Database& database_;
    EngineType engine_;
    ColumnStorage storage_;
    Misfits misfits_;
    std::string first_failure_;
};

} // namespace

int sync_table_definition(const TableDefinition& table, Misfits misfits)
{
    Database& database = table.database();
    if (database.role() == DatabaseRole::system && !database.is_system_table(table.name()))
        return 0;
    int exists = table_exists(table);
    if (exists < 0)
        return -1;
    if (exists)
        return Synchronisation{table, misfits}.run();
    trace_printf("%s: Tabla no existe.", table.name());
    if (create_table(database, table.record(), WithIndexes::yes, SqlTrace::on) != 0)
        return -1;
    trace_text("Creada OK.\n");
    return 0;
}

int lacks_unique_index(const TableDefinition& table)
{
    std::vector<ReportedIndex> indexes;
    if (int exists = table_exists(table); exists != 1)
        return exists;
    if (read_reported_indexes(table, indexes) != 0)
        return -1;
    return std::ranges::any_of(missing_indexes(table, indexes), &IndexStatement::is_unique);
}

int check_database(Database& database)
{
    if (!database.is_open())
        return error_text(translate("No hay base de datos abierta"));
    Stopwatch watch;
    std::string descriptor = database.descriptor_text(DescriptorUser::shown);
    trace_printf("[%s]  INICIO Chequeo base de datos: %s\n", watch.elapsed_text(), descriptor);
    if (renew_table_storage(database) != 0)
        return -1;
    std::string first_failure;
    int done = 0;
    int count = static_cast<int>(database.schema().tables.size());
    for (const TableRecord& table : database.schema().tables) {
        if (progress_printf_percent(done, count, "%s %d/%d", translate("Chequeando tabla"), done + 1,
                                    count) != 0)
            return error_text(translate("Proceso interrumpido"));
        if (sync_table_definition({database, table}) != 0) {
            trace_warning();
            if (first_failure.empty())
                first_failure = last_error().message;
        }
        ++done;
    }
    trace_printf("[%s]  FINAL Chequeo base de datos: %s\n", watch.elapsed_text(), descriptor);
    return first_failure.empty() ? 0 : error_text(first_failure);
}

bool column_differs(const FieldRecord& field, const ReportedColumn& reported, EngineType engine,
                    ColumnStorage storage)
{
    std::string type = sql_column_type(field.type, field.length, engine, storage);
    std::string old_type = sql_column_type(reported.type, reported.length, engine, storage);
    // There an INTEGER serves as well, and is left alone.
    if (is_empty_text_null(engine) && type == "SMALLINT" && old_type == "INTEGER")
        return false;
    return type != old_type;
}

} // namespace database
