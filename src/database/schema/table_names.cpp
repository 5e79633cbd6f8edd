#include "database/schema/table_names.hpp"

#include "ado/sql_tokens.hpp"
#include "core/error_record.hpp"
#include "core/text/characters.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "database/database.hpp"
#include "database/schema/column_changes.hpp"
#include "database/schema/own_objects.hpp"
#include "database/schema/table_catalogue.hpp"
#include "database/schema/table_synchronisation.hpp"

#include <algorithm>
#include <optional>

namespace database {

using namespace core;

namespace {

struct OldTable {
    std::string name; // "dVen"
    std::string ours = str_lower(name);
    std::string aside = ours + "_vacia"; // an empty one, there until all is done
};

// No others: a customer's own table may be "CLI".
std::vector<OldTable> old_tables(const Database& database)
{
    std::vector<OldTable> tables{{"tbaiWSlog"}}; // no longer in the dictionary, but a step reads it
    for (const TableRecord& table : database.schema().tables)
        if (table.name != str_lower(table.name))
            tables.push_back({std::string{table.name}});
    return tables;
}

bool has_name(const std::vector<std::string>& names, const std::string& name)
{
    return std::ranges::count(names, name) != 0;
}

// Which of all these there are, on a server that tells them apart.
int read_names(Database& database, std::vector<std::string>& names)
{
    Statement query{"select table_name from information_schema.tables where @@lower_case_table_names=0 and"
                    " table_schema=database() and table_type='BASE TABLE' and binary table_name in ("};
    for (const OldTable& table : old_tables(database))
        query.add(query.values.empty() ? "?,?,?" : ",?,?,?", table.name, table.ours, table.aside);
    return database.query_lists(query.add(")"), names);
}

// What people have written into the database. Its server hides some of it even from users with all rights
// on it: a text or a row that is missing, or all rows from who lacks the right.
constexpr std::string_view own_texts =
    "select action_statement from information_schema.triggers where trigger_schema=database()"
    " union all select nullif(view_definition,'') from information_schema.views where table_schema=database()"
    " union all select routine_definition from information_schema.routines where routine_schema=database()"
    " union all select event_definition from information_schema.events where event_schema=database()"
    " union all select null from (select count(distinct privilege_type) as rights from"
    " (select grantee,privilege_type from information_schema.user_privileges union all"
    " select grantee,privilege_type from information_schema.schema_privileges where database() like"
    " table_schema) granted where privilege_type in ('TRIGGER','EVENT') and"
    " grantee=concat('''',replace(current_user(),'@','''@'''),'''')) seen where rights<2";

class Renaming {
public:
    explicit Renaming(Database& database)
        : database_(database)
    {
    }

    int run()
    {
        std::vector<std::string> names;
        if (read_names(database_, names) != 0)
            return -1;
        for (const OldTable& table : old_tables(database_)) {
            Verdict renamed = has_name(names, table.aside) ? Verdict::allowed : Verdict::refused;
            if (has_name(names, table.name))
                renamed = put_in_place(table, has_name(names, table.ours));
            if (renamed == Verdict::failed || (renamed == Verdict::allowed && finish(table) != 0))
                return -1;
        }
        if (!views_.empty())
            warn("Estas vistas conservan nombres anteriores de tablas, y hay que eliminarlas antes de llevar"
                 " la base de datos a un servidor que no distingue mayúsculas",
                 views_);
        return 0;
    }

private:
    // In one statement: somebody may store a row at any moment. What stands aside tells the next call that
    // there is more to do.
    Verdict put_in_place(const OldTable& table, bool has_ours)
    {
        const Read<int> rows = has_ours ? count_rows(table.ours) : 0;
        if (!rows)
            return Verdict::failed;
        if (*rows != 0) {
            warn("La tabla existe dos veces, y se utiliza la segunda", table.name + ", " + table.ours);
            return Verdict::refused;
        }
        // Only asks: who may not make the view would break what names the table.
        if (is_named(table.name) &&
            database_.execute_sql(
                text_printf("prepare view_of_old_name from 'create view `%s` as select 1'", table.name)) != 0)
            return Verdict::failed;
        if (!has_ours &&
            run(text_printf("create table if not exists [%s] like [%s]", table.aside, table.name)) != 0)
            return Verdict::failed;
        const std::string exchange = has_ours ? text_printf("[%s] to [%s], ", table.ours, table.aside) : "";
        if (run(text_printf("rename table %s[%s] to [%s]", exchange, table.name, table.ours)) == 0)
            return Verdict::allowed;
        return warn_or_fail(database_) == 0 ? Verdict::refused : Verdict::failed;
    }

    int finish(const OldTable& table)
    {
        if (const std::optional<TableDefinition> ours = database_.find_table(table.name)) {
            if (is_named(table.name) && keep_name(*ours, table) != 0)
                return -1;
            // Steps that did not see it may have brought columns.
            if (sync_table_definition(*ours, Misfits::expect) != 0) {
                trace_warning();
                return 0; // the next call tries again
            }
        }
        const Read<int> rows = count_rows(table.aside);
        if (!rows)
            return -1;
        if (*rows != 0)
            warn("La tabla existe dos veces, y se utiliza la segunda", table.aside + ", " + table.ours);
        else if (run(text_printf("drop table [%s]", table.aside)) != 0)
            return warn_or_fail(database_); // a key of somebody's own may hold it
        return 0;
    }

    // In these letters.
    bool is_named(const std::string& name)
    {
        if (!own_texts_ && database_.query_values(own_texts, own_texts_.emplace()) != 0)
            own_texts_ = {{Cvar{}}};
        return std::ranges::any_of(*own_texts_, [&](const std::vector<Cvar>& row) {
            const std::string& text = row[0].text();
            return row[0].is_empty() || (text.find(name) != text.npos && ado::SqlTokens{text}.has_name(name));
        });
    }

    int keep_name(const TableDefinition& ours, const OldTable& table)
    {
        std::vector<ReportedColumn> columns;
        if (read_reported_columns(ours, columns) != 0)
            return -1;
        std::string list;
        for (const ReportedColumn& column : columns) {
            // An upgrade drops it, unless a trigger needs it: the view would fail from then on.
            const Verdict goes =
                same_name(column.name, "tipdoc") ? may_drop_column(ours, column.name) : Verdict::refused;
            if (goes == Verdict::failed)
                return -1;
            if (goes == Verdict::refused)
                list += text_printf("%s[%s]", list.empty() ? "" : ",", column.name);
        }
        if (run(text_printf("create view [%s] as select %s from [%s]", table.name, list, table.ours)) == 0)
            views_ += (views_.empty() ? "" : ", ") + table.name;
        else if (database_.connection()->cause() != ado::Cause::present)
            return -1;
        return 0;
    }

    Read<int> count_rows(const std::string& table)
    {
        return read_value<int>(database_, text_printf("select count(*) from [%s]", table));
    }

    static void warn(const char* text, const std::string& names)
    {
        trace_printf("%s: %s: %s\n", translate("AVISO"), translate(text), names);
    }

    int run(const std::string& statement) { return database_.execute_sql(statement, nullptr, SqlTrace::on); }

    Database& database_;
    std::optional<ValueRows> own_texts_;
    std::string views_;
};

} // namespace

Read<bool> has_tables_to_rename(Database& database)
{
    std::vector<std::string> names;
    if (!is_mysql(database.engine_type()))
        return false;
    if (read_names(database, names) != 0)
        return Read<bool>::failed();
    return std::ranges::any_of(old_tables(database), [&](const OldTable& table) {
        return has_name(names, table.name) || has_name(names, table.aside);
    });
}

bool was_denied(const Database& database)
{
    const std::vector<ado::Error>& errors = database.connection()->errors();
    constexpr int denied = 1142, denied_in_database = 1044, read_only = 1290;
    return !errors.empty() && is_one_of(errors.back().number, denied, denied_in_database, read_only);
}

int rename_tables(Database& database)
{
    return is_mysql(database.engine_type()) ? Renaming{database}.run() : 0;
}

} // namespace database
