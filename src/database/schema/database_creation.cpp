/*
 * Creates databases and the tables of a dictionary with their indexes and sequences, and later
 * makes those indexes anew. create_all_tables first checks that none of the dictionary's tables
 * exists, then calls create_table for one after another, which collects its SQL statements and
 * runs them in order. regenerate_indexes hands tables to one IndexRegeneration, which drops what
 * the engine reports, not what the dictionary expects. The functions that make a database open a
 * connection of their own; the others work on the Database that they are given.
 */
#include "database/schema/database_creation.hpp"

#include "core/error_record.hpp"
#include "core/files/path.hpp"
#include "core/progress.hpp"
#include "core/system/stopwatch.hpp"
#include "core/text/text.hpp"
#include "core/text/text_search.hpp"
#include "core/translation/translation.hpp"
#include "database/cursor.hpp"
#include "database/schema/automatic_indexes.hpp"
#include "database/schema/column_changes.hpp"
#include "database/schema/table_catalogue.hpp"
#include "database/schema/table_storage.hpp"
#include "database/transaction_scope.hpp"

#include <algorithm>

namespace database {

using namespace core;

namespace {

int interrupted()
{
    return error_text(translate("Proceso interrumpido"));
}

int no_open_database()
{
    return error_text(translate("No hay base de datos abierta"));
}

// A new database must be empty: its tables would get in the way of ours.
int refuse_existing_tables(Database& database)
{
    DbCursor existing{database};
    if (existing.open_schema(ado::Schema::tables, {"", "", "", "TABLE"}) != 0)
        return -1;
    for (; !existing.at_end(); existing.move_next()) {
        const std::string& name = existing.value("TABLE_NAME").text();
        // Tables that the dictionary does not know are passed over; the first that it knows ends
        // the search.
        if (!database.schema().find_table(name))
            continue;
        return error_printf(
            "%s\n\n(%s : %s)",
            translate("AVISO: No se puede crear la Base de datos. Actualmente tiene información.\n"
                      "Deberá primero eliminar la base de datos manualmente y posteriormente volver a "
                      "ejecutar la operación"),
            translate("Al comprobar existencia de la tabla"), name);
    }
    return 0;
}

// MySQL and MariaDB build a table anew for each index that it gets later. Inside its CREATE TABLE
// they cost nothing: "CREATE INDEX con_tip ON con(tip)" becomes ", INDEX con_tip(tip)".
void move_indexes_inside(std::string& create_table, const std::vector<std::string>& indexes)
{
    // The last parenthesis closes the column list; earlier ones belong to types such as
    // VARCHAR(20). Nothing may follow the list yet, so create_table appends the table format only
    // after this.
    create_table.erase(create_table.rfind(')'));
    for (std::string_view index : indexes) {
        // Only the first word goes, so "CREATE UNIQUE INDEX a ON b(c)" becomes ", UNIQUE INDEX
        // a(c)".
        index.remove_prefix(std::string_view{"CREATE "}.size());
        std::size_t table = index.find(" ON ");
        create_table.append(", ").append(index.substr(0, table)).append(index.substr(index.find('(', table)));
    }
    create_table += ')';
}

// What an engine makes for the keys of a table is not ours to drop.
bool belongs_to_engine(const ReportedIndex& index, EngineType engine)
{
    std::string_view name = index.name;
    // Oracle names the index of an unnamed key SYS_C and a number; SQL Server starts it with PK__.
    // A name shorter than the prefix just fails to match, as substr stops at its end.
    return index.is_primary_key || (engine == EngineType::oracle && same_name(name.substr(0, 5), "SYS_C")) ||
           (engine == EngineType::sql_server && same_name(name.substr(0, 4), "PK__"));
}

// A name cannot be a bound value. In brackets it stays one, whatever it holds.
std::string in_brackets(std::string_view name)
{
    return "[" + str_replace(name, "]", "]]") + "]";
}

// Makes the indexes of one table after another anew, with one stopwatch and one failure for all.
// Once failure_ is set, each later call of regenerate would fail too, so the caller must stop at
// the first -1, as regenerate_indexes does.
class IndexRegeneration {
public:
    IndexRegeneration(Database& database, Regenerate what)
        : database_(database)
        , what_(what)
    {
    }

    // Reads the list of indexes before it drops the first, then drops and creates in one
    // transaction. A failed statement does not end the work on the table: run notes it, and the
    // result is decided at the end.
    int regenerate(const TableRecord& table)
    {
        std::vector<ReportedIndex> indexes;
        if (read_reported_indexes({database_, table}, indexes) != 0)
            return -1;
        TransactionScope scope{database_}; // one wait for the disk for each table, not each index
        if (scope.begin_transaction() != 0)
            return -1;
        bool has_id_index = false;
        for (auto& index : indexes) {
            // This branch also keeps the index from being dropped. A primary key of whatever name
            // counts as the index of ide, so create adds no second one.
            if (index.is_primary_key || same_name(index.name, text_printf("%s_indide", table.name)))
                has_id_index = true;
            else if (!belongs_to_engine(index, database_.engine_type()))
                drop(table, index.name);
        }
        if (what_ == Regenerate::drop_and_create)
            create(table, has_id_index);
        // The first failure is recorded again, because later statements may have replaced the last
        // error. The transaction is not committed then.
        return failure_.empty() ? scope.commit_transaction() : error_text(failure_);
    }

private:
    void drop(const TableRecord& table, const std::string& index)
    {
        trace_printf("[%s] %s.%s: Eliminando índice...", watch_.elapsed_text(), table.name, index);
        run(drop_index_sql(table.name, index, database_.engine_type()), " Error al eliminar índice (%s)\n");
    }

    void create(const TableRecord& table, bool has_id_index)
    {
        // This one comes before the other indexes: SQL Server rebuilds those already there when a
        // table gets its clustered index.
        if (!has_id_index && table.find_field("ide")) {
            trace_printf(" *** ERROR: No existe índice: %s_indide. SE CREARÁ ***\n", table.name);
            run(id_index_statement(table.name, database_.engine_type()), " Error al crear índice (%s)\n");
        }
        std::vector<std::string> statements = automatic_index_statements(table, database_.engine_type());
        trace_printf("[%s] %s: Creación de nuevos índices (%d)\n", watch_.elapsed_text(), table.name,
                     statements.size());
        for (auto& statement : statements)
            run(statement, " Error al crear índice (%s)\n");
    }

    void run(const std::string& statement, PrintfFormat<std::string> failure)
    {
        if (database_.execute_sql(statement) == 0)
            return trace_text(" OK\n");
        trace_printf(failure, str_collapse_blanks(last_error().message));
        // A failure for which warn_or_fail answers 0 is only traced. Of those that count, the
        // first message is kept.
        if (warn_or_fail(database_) != 0 && failure_.empty())
            failure_ = last_error().message;
    }

    Database& database_;
    Regenerate what_;
    Stopwatch watch_;
    std::string failure_; // the first
};

} // namespace

int create_sqlserver_database(std::string_view server_connection, std::string_view name, Existing existing)
{
    std::string quoted = in_brackets(name);
    Database server;
    if (server.connect_database(server_connection) != 0)
        return -1;
    // With Existing::accept a failed CREATE does not end the call, so a database that is already
    // there still gets its recovery model set. The collation makes comparisons ignore case and
    // accents.
    if (server.execute_sql(text_printf("create database %s collate Modern_Spanish_CI_AI", quoted)) != 0 &&
        existing == Existing::refuse)
        return -1;
    if (server.execute_sql(text_printf("alter database %s set recovery simple", quoted)) != 0)
        trace_warning(); // it works without
    return 0;
}

int create_localdb_database(std::string_view path)
{
    Database server;
    if (server.connect_database(
            "Provider=SQLNCLI11;Data Source=(LocalDB)\\MSSQLLocalDB;Integrated Security=SSPI;") != 0)
        return -1;
    std::string name = path_file_name(path, false);
    Cvar existing;
    // Here the name is a value and can be bound; in the statements below it is an identifier and
    // needs brackets.
    if (server.query_scalar({"select database_id from msdb.sys.databases where name = ?", name}, existing) !=
        0)
        return -1;
    // Ids of databases start at 1, so 0 is taken to mean that none has this name. The old one must
    // go first, since CREATE DATABASE refuses a name in use.
    if (existing.to_int() != 0 && server.execute_sql("DROP DATABASE " + in_brackets(name)) != 0)
        return -1;
    // The name serves twice: in brackets as the database, and as a quoted literal for its logical
    // file.
    return server.execute_sql(text_printf("CREATE DATABASE %s ON (NAME = N'%s', FILENAME = '%s')",
                                          in_brackets(name), str_double_quotes(name),
                                          str_double_quotes(path)));
}

int create_table(Database& database, const TableRecord& table, WithIndexes indexes, SqlTrace trace)
{
    EngineType engine = database.engine_type();
    std::vector<std::string> statements =
        create_table_sql(table, engine, {.decimal = database.uses_decimal_columns()});
    if (indexes == WithIndexes::yes) {
        std::vector<std::string> index_statements = automatic_index_statements(table, engine);
        // Relies on create_table_sql putting the CREATE TABLE first. The other engines run their
        // index statements after it, when the table exists.
        if (is_mysql(engine))
            move_indexes_inside(statements.front(), index_statements);
        else
            std::ranges::move(index_statements, std::back_inserter(statements));
    }
    if (is_mysql(engine)) // whatever its server prefers
        statements.front().append(" ").append(format_of_new_tables);
    for (auto& statement : statements)
        if (database.execute_sql(statement, nullptr, trace) != 0)
            return -1;
    // Table con gets the sequence con_seq, which starts at 1. The table exists by now, and
    // warn_or_fail decides whether a failure here counts.
    if (database.uses_sequences() &&
        database.execute_sql(
            text_printf("create sequence %s%s_seq start with 1", schema_prefix(engine), table.name)) != 0)
        return warn_or_fail(database);
    return 0;
}

int create_all_tables(Database& database, WithIndexes indexes, OnFailure on_failure)
{
    if (!database.is_open())
        return no_open_database();
    if (refuse_existing_tables(database) != 0)
        return -1;
    const auto tables = database.schema().tables;
    int number = 0;
    for (auto& table : tables) {
        // Counted before the filter, so the number is the table's place in the dictionary and the
        // progress jumps over tables left out.
        ++number;
        if (database.role() == DatabaseRole::system && !database.is_system_table(table.name))
            continue;
        if (progress_printf_percent(number, static_cast<int>(tables.size()), "[%d/%d] %s: %s", number,
                                    tables.size(), translate("Creando tabla"), table.name) != 0)
            return interrupted();
        if (create_table(database, table, indexes) == 0)
            continue;
        if (on_failure == OnFailure::stop)
            return -1;
        // The loop goes on and the final answer is 0, so only the trace tells which tables were
        // left out.
        trace_printf("ERROR(%s)  : %s\n", table.name, last_error().message);
    }
    return 0;
}

int regenerate_indexes(Database& database, Regenerate what, std::string_view only_table)
{
    if (!database.is_open())
        return no_open_database();
    Stopwatch watch;
    std::string descriptor = database.descriptor_text(DescriptorUser::shown);
    trace_printf("[%s]  INICIO regeneración de indices base de datos: %s\n", watch.elapsed_text(),
                 descriptor);
    std::string title = translate(what == Regenerate::drop_only ? "Eliminando índices de tabla"
                                                                : "Re-creando índices de tabla");
    IndexRegeneration regeneration{database, what};
    const auto tables = database.schema().tables;
    int number = 0;
    for (auto& table : tables) {
        ++number;
        if (progress_printf_percent(number, static_cast<int>(tables.size()), "%s %d/%d (%s)", title, number,
                                    tables.size(), table.name) != 0)
            return interrupted();
        // A name that matches no table changes nothing, and the answer is 0. The progress counts
        // through all tables either way.
        if (only_table.empty() || same_name(table.name, only_table))
            if (regeneration.regenerate(table) != 0)
                return -1;
    }
    trace_printf("[%s]  FINAL re-creación de índices base de datos: %s\n", watch.elapsed_text(), descriptor);
    return 0;
}

} // namespace database
