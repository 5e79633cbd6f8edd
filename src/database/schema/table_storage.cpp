#include "database/schema/table_storage.hpp"

#include "core/error_record.hpp"
#include "core/progress.hpp"
#include "core/text/characters.hpp"
#include "core/translation/translation.hpp"
#include "database/schema/column_changes.hpp"
#include "database/schema/own_keys.hpp"
#include "database/schema/table_catalogue.hpp"
#include "database/schema/table_names.hpp"

#include <map>

namespace database {

using namespace core;

namespace {

// Compressed tables have the room, and would refuse.
constexpr std::string_view with_old_format =
    "select table_name from information_schema.tables where table_schema=database() and"
    " (engine in ('MyISAM','Aria') or (engine='InnoDB' and row_format in ('Compact','Redundant')))";

// Of one character set, which begins the name of each of its collations. Texts of different sets can be
// compared, and stay as they are.
constexpr std::string_view with_other_collation =
    "select min(table_name) from (select table_name,collation_name from information_schema.columns"
    " where table_schema=database() and collation_name is not null union all"
    " select table_name,table_collation from information_schema.tables"
    " where table_schema=database() and table_type='BASE TABLE') texts group by binary table_name"
    " having min(substring_index(collation_name,'_',1)=?)=1 and max(collation_name<>?)=1";

// Somebody's own triggers and views may compare the texts of his tables with ours. A text that has another
// collation than the database was given it on purpose.
constexpr std::string_view with_collation_alone =
    "select table_name from information_schema.tables where table_schema=database() and"
    " table_type='BASE TABLE' and table_collation=? and table_name not in"
    " (select table_name from information_schema.columns where table_schema=database() and "
    "collation_name<>?)";

struct Renewal {
    std::string format;    // of "alter table", as the other
    std::string collation; // both may be empty
};

class Storage {
public:
    explicit Storage(Database& database)
        : database_(database)
    {
    }

    int renew()
    {
        if (rename_tables(database_) != 0)
            return -1;
        Cvar collation;
        if (database_.query_scalar("select table_collation from information_schema.tables"
                                   " where table_schema=database() and table_name='con'",
                                   collation) != 0)
            return -1;
        const std::string name = collation.to_text();
        if (add(with_old_format, &Renewal::format, std::string{format_of_new_tables}) != 0)
            return -1;
        if (!name.empty() && agree_on(name, name.substr(0, name.find('_'))) != 0)
            return -1;
        if (!tables_.empty())
            trace_printf("%s: %d\n", translate("Tablas de un servidor antiguo que se van a convertir"),
                         tables_.size());
        for (int done = 0; const auto& [table, renewal] : tables_) {
            if (progress_printf_percent(done++, static_cast<int>(tables_.size()), "%s: %s",
                                        translate("Convirtiendo tabla"), table) != 0)
                return error_text(translate("Proceso interrumpido"));
            if (renew(table, renewal) != 0)
                return -1;
        }
        // Last, since it tells which tables of somebody's own go along.
        if (!old_default_.empty() && (warn_of_triggers() != 0 || alter("database", "collate " + name) != 0))
            return -1;
        return bring_keys_back(database_);
    }

private:
    // And not somebody's own "CLI", or a view that bears the old name of a table.
    bool is_ours(const std::string& table) const
    {
        return table == str_lower(table) && database_.find_table(table);
    }

    int add(const Statement& query, std::string Renewal::*part, const std::string& change)
    {
        std::vector<std::string> names;
        if (database_.query_lists(query, names) != 0)
            return -1;
        for (const std::string& name : names)
            if (is_ours(name))
                tables_[name].*part = change;
        return 0;
    }

    int agree_on(const std::string& collation, const std::string& letters)
    {
        Cvar of_new_tables;
        if (database_.query_scalar({"select default_collation_name from information_schema.schemata where"
                                    " schema_name=database() and default_collation_name<>? and"
                                    " substring_index(default_collation_name,'_',1)=?",
                                    collation, letters},
                                   of_new_tables) != 0)
            return -1;
        old_default_ = of_new_tables.to_text();
        std::vector<std::string> as_database;
        if (database_.query_lists({with_collation_alone, old_default_, old_default_}, as_database) != 0)
            return -1;
        std::erase_if(as_database, [&](const std::string& table) { return is_ours(table); });
        std::set<std::string> together{as_database.begin(), as_database.end()};
        if (put_keys_aside(database_, collation, together) != 0)
            return -1;
        const std::string change = text_printf("convert to character set %s collate %s", letters, collation);
        for (const std::string& table : together)
            tables_[table].collation = change;
        return add({with_other_collation, letters, collation}, &Renewal::collation, change);
    }

    int renew(const std::string& table, const Renewal& renewal)
    {
        const std::string name = text_printf("table [%s]", table);
        const bool has_both = !renewal.format.empty() && !renewal.collation.empty();
        const std::string changes = renewal.format + (has_both ? ", " : "") + renewal.collation;
        if (alter(name, changes) == 0)
            return 0;
        if (!is_ours(table)) { // at worst its keys stay off
            trace_warning();
            return 0;
        }
        // Codes that were told apart may be alike now. The next check of the table makes their index again,
        // or lists them.
        std::string indexes;
        if (database_.connection()->cause() == ado::Cause::misfit && drop_unique_indexes(table, indexes) != 0)
            return -1;
        if (!indexes.empty() && alter(name, indexes + changes) == 0)
            return 0;
        // A key from another database may hold a text as it is.
        if (warn_or_fail(database_) != 0)
            return -1;
        return has_both ? alter(name, renewal.format) : 0;
    }

    int drop_unique_indexes(const std::string& table, std::string& changes)
    {
        std::vector<ReportedIndex> indexes;
        if (read_reported_indexes(database_.find_table(table).value(), indexes) != 0)
            return -1;
        for (const ReportedIndex& index : indexes)
            if (index.is_unique && !index.is_primary_key && index.name.starts_with(table + "_"))
                changes += text_printf("drop index %s, ", index.name);
        return 0;
    }

    // The server goes on without telling: the next change of a row would fail.
    int warn_of_triggers()
    {
        std::vector<std::string> names;
        if (database_.query_lists({"select trigger_name from information_schema.triggers where"
                                   " trigger_schema=database() and database_collation=?",
                                   old_default_},
                                  names) != 0)
            return -1;
        for (const std::string& name : names)
            trace_printf("%s: %s: %s\n", translate("AVISO"),
                         translate("Si compara textos con variables, hay que volver a crear el disparador"),
                         name);
        return 0;
    }

    int alter(const std::string& what, const std::string& changes)
    {
        return database_.execute_sql(text_printf("alter %s %s", what, changes), nullptr, SqlTrace::on);
    }

    Database& database_;
    std::map<std::string, Renewal> tables_;
    std::string old_default_; // the collation of the database, where it changes
};

} // namespace

int renew_table_storage(Database& database)
{
    return is_mysql(database.engine_type()) ? Storage{database}.renew() : 0;
}

} // namespace database
