/*
 * Builds the SQL text that creates and changes tables, columns and indexes for one engine; running
 * it is left to the caller. column_definition is the common core for creating and adding columns,
 * and on MySQL also for changing and replacing them. The key on ide takes one of three forms: a
 * word at the column, a named constraint in CREATE TABLE, or a unique index made by a second
 * statement.
 */
#include "database/schema/ddl.hpp"

#include "core/settings/state.hpp"
#include "core/text/characters.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text_printf.hpp"
#include "database/sql/oracle_names.hpp"

namespace database {

using core::text_printf;

namespace {

// These engines take the key as a word after the column.
bool declares_key_at_column(EngineType engine)
{
    return engine == EngineType::informix || engine == EngineType::oracle || is_mysql(engine);
}

// MySQL tells the case of table names apart, and our statements name tables in any case.
std::string table_name(std::string_view table, EngineType engine)
{
    return is_mysql(engine) ? core::str_lower(table) : std::string{table};
}

// Some columns bear reserved words: inv.mod, c_opeesp.div.
std::string column_name(std::string_view column, EngineType engine)
{
    if (engine == EngineType::informix)
        return std::string{column};
    if (engine == EngineType::oracle)
        return oracle_name(column);
    return is_mysql(engine) ? text_printf("`%s`", column) : text_printf("[%s]", column);
}

std::string column_definition(const FieldRecord& field, EngineType engine, ColumnStorage storage)
{
    // DEFAULT stands before NOT NULL because Oracle takes no other order. A required text nom of
    // length 20 gives "[nom] VARCHAR(20) DEFAULT '' NOT NULL" on SQL Server.
    std::string text = column_name(field.name, engine) + " " +
                       sql_column_type(field.type, field.length, engine, storage) + " DEFAULT ";
    text += default_literal(field.type);
    if (field.required)
        text += " NOT NULL";
    return text;
}

std::string new_column_definition(const FieldRecord& field, EngineType engine, ColumnStorage storage)
{
    // Only new columns come through here. Changes use column_definition directly, because MySQL
    // would take a repeated PRIMARY KEY as a second key and refuse it.
    bool is_key = declares_key_at_column(engine) && field.name == "ide";
    return column_definition(field, engine, storage) + (is_key ? " PRIMARY KEY" : "");
}

// Informix and Oracle refuse long names.
std::string short_index_name(const std::string& name, EngineType engine)
{
    // The listed names have 25 to 28 characters, so Oracle keeps them whole and only Informix gets
    // the short forms.
    const std::size_t longest = engine == EngineType::oracle ? 30 : 17;
    constexpr std::pair<std::string_view, std::string_view> known[] = {
        {"ortprocan_ortproidefabproide", "ortprocan_ortfab"},
        {"comcalpag_comcalidepagide", "comcalpag_compag"},
        {"condoppredog_doppreidedogide", "condoppredog_dpp"},
        {"consegwebgru_gruideusuide", "consegwebgru_gu"},
        {"relnattarprv_natidetarprvide", "relnattarprv_np"},
    };
    if (name.size() <= longest)
        return name;
    // Cutting alone can make two names equal: comcalpag_comcalidepagide and comcalpag_comcalide
    // both come down to comcalpag_comcali. A short form in the list must fit in 17 characters
    // itself, since it is not cut again.
    for (auto [long_name, short_name] : known)
        if (name == long_name)
            return std::string{short_name};
    return name.substr(0, longest);
}

} // namespace

std::vector<std::string> create_table_sql(const TableRecord& table, EngineType engine, ColumnStorage storage)
{
    bool brackets = engine == EngineType::access || engine == EngineType::local_db;
    std::string name = table_name(table.name, engine);
    std::string text =
        text_printf("CREATE TABLE %s%s (", schema_prefix(engine), brackets ? "[" + name + "]" : name);
    for (const FieldRecord& field : table.fields) {
        if (&field != table.fields.data())
            text += ",\n";
        text += new_column_definition(field, engine, storage);
    }
    // System tables get neither the constraint nor the separate index.
    bool has_id = table.kind != TableKind::system;
    bool names_key = engine == EngineType::access || engine == EngineType::sql_server;
    // The constraint bears the same name as the index of id_index_statement, by which the
    // regeneration of indexes knows that it must stay.
    if (has_id && names_key)
        text += text_printf(" ,CONSTRAINT [%s_indide] PRIMARY KEY %s ([ide])", name,
                            engine == EngineType::sql_server ? "CLUSTERED" : "NONCLUSTERED");
    text += " )";

    std::vector<std::string> statements{std::move(text)};
    // This is for engines such as SQLite, where neither the column nor a constraint declares the
    // key.
    if (has_id && !names_key && !declares_key_at_column(engine))
        statements.push_back(id_index_statement(table.name, engine));
    return statements;
}

// create_table_sql does not need this for SQL Server, which has the constraint; CLUSTERED serves
// the regeneration that finds the index missing.
std::string id_index_statement(std::string_view table, EngineType engine)
{
    std::string name = table_name(table, engine);
    return text_printf("CREATE UNIQUE %sINDEX %s_indide ON %s(ide)",
                       engine == EngineType::sql_server ? "CLUSTERED " : "", name, name);
}

std::string add_column_sql(std::string_view table, const FieldRecord& field, EngineType engine,
                           ColumnStorage storage)
{
    return text_printf("ALTER TABLE %s ADD %s", table_name(table, engine),
                       new_column_definition(field, engine, storage));
}

std::string drop_column_sql(std::string_view table, std::string_view column, EngineType engine)
{
    return text_printf("ALTER TABLE %s DROP COLUMN %s", table_name(table, engine),
                       column_name(column, engine));
}

std::string change_column_sql(std::string_view table, const FieldRecord& field, EngineType engine,
                              ColumnStorage storage)
{
    if (engine == EngineType::sqlite)
        return {};
    std::string name = table_name(table, engine);
    if (is_mysql(engine)) // which forgets the default and NOT NULL unless they are repeated
        return text_printf("ALTER TABLE %s MODIFY %s", name, column_definition(field, engine, storage));
    return text_printf(
        "ALTER TABLE %s %s %s %s", name, engine == EngineType::oracle ? "MODIFY" : "ALTER COLUMN",
        column_name(field.name, engine), sql_column_type(field.type, field.length, engine, storage));
}

std::vector<std::string> replace_column_sql(std::string_view table, const FieldRecord& field,
                                            std::string_view replacement, EngineType engine,
                                            ColumnStorage storage)
{
    // The old column goes first, as the other cannot take its name while it is there.
    std::string drop = drop_column_sql(table, field.name, engine);
    // One statement does both, so no failure between them can lose the column. Putting b in place
    // of a gives "DROP COLUMN `a`, CHANGE `b` `a`" and then the type, as column_definition begins
    // with the final name.
    if (is_mysql(engine)) // no transaction holds its changes of tables together
        return {text_printf("%s, CHANGE %s %s", drop, column_name(replacement, engine),
                            column_definition(field, engine, storage))};
    // The new name goes without brackets, which sp_rename would make part of the name.
    if (engine == EngineType::sql_server || engine == EngineType::local_db)
        return {drop, text_printf("EXEC sp_rename '%s.%s', '%s', 'COLUMN'", table, replacement, field.name)};
    return {drop, text_printf("ALTER TABLE %s RENAME COLUMN %s TO %s", table,
                              column_name(replacement, engine), column_name(field.name, engine))};
}

std::string index_statement(std::string_view table, std::string_view columns, std::string_view name,
                            IndexKeys keys, EngineType engine)
{
    // Table con with the columns "tip|cod" gives con_tipcod, or con_x if the index has the name x.
    std::string index = table_name(table, engine) + "_";
    for (char c : name.empty() ? columns : name)
        if (c != '|')
            index += c;
    // Shortened only now, because the limit holds for the whole name with its table in front.
    if (engine == EngineType::informix || engine == EngineType::oracle)
        index = short_index_name(index, engine);
    return create_index_sql(table, columns, index, keys, engine);
}

std::string create_index_sql(std::string_view table, std::string_view columns, std::string_view index,
                             IndexKeys keys, EngineType engine)
{
    std::string column_list;
    // On SQL Server "tip|cod" becomes "[tip],[cod]", in the order given, which is the order of the
    // index keys.
    for (const std::string& column : core::split_to_list(columns, '|'))
        column_list += (column_list.empty() ? "" : ",") + column_name(column, engine);
    return text_printf("CREATE %sINDEX %s ON %s(%s)", keys == IndexKeys::unique ? "UNIQUE " : "", index,
                       table_name(table, engine), column_list);
}

std::string drop_index_sql(std::string_view table, std::string_view index, EngineType engine)
{
    // Where index names are unique only within their table, the statement must name the table too.
    // Oracle, Informix and SQLite find an index by its name alone.
    std::string name = table_name(table, engine);
    if (engine == EngineType::access || is_mysql(engine))
        return text_printf("drop index %s on %s", index, name);
    if (engine == EngineType::sql_server || engine == EngineType::local_db)
        return text_printf("drop index %s.%s", name, index);
    return text_printf("drop index %s", index);
}

std::string_view schema_prefix(EngineType engine)
{
    if (engine != EngineType::sql_server)
        return "";
    // Read once, at the first call for SQL Server, and kept until the program ends; a later change
    // of the setting has no effect.
    static const bool is_unwanted = core::state_get_int("especial", "nocreaespsql") != 0;
    return is_unwanted ? "" : "dbo.";
}

} // namespace database
