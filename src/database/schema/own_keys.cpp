#include "database/schema/own_keys.hpp"

#include "core/error_record.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "database/schema/column_changes.hpp"

namespace database {

using namespace core;

namespace {

// Names may differ by an accent alone, which that schema does not tell apart.
constexpr std::string_view keys_of_texts =
    "select distinct convert(r.constraint_name using utf8mb4) collate utf8mb4_bin,r.table_name,"
    "r.referenced_table_name"
    " from information_schema.referential_constraints r"
    " inner join information_schema.key_column_usage k on k.table_name=r.table_name and"
    " k.constraint_name=r.constraint_name"
    " inner join information_schema.columns c on c.table_name=k.table_name and c.column_name=k.column_name"
    " where r.constraint_schema=database() and r.unique_constraint_schema=database() and"
    " k.table_schema=database() and c.table_schema=database() and c.collation_name<>? and"
    " substring_index(c.collation_name,'_',1)=substring_index(?,'_',1)";

constexpr std::string_view keys_that_are_there =
    "(select constraint_name from information_schema.referential_constraints where"
    " constraint_schema=database())";

struct Keys {
    std::vector<std::string> names, tables, other_tables;
};

Read<bool> are_keys_aside(Database& database)
{
    const Read<int> tables =
        read_value<int>(database, "select count(*) from information_schema.tables where"
                                  " table_schema=database() and table_name='keys_aside'");
    return tables ? Read{*tables != 0} : Read<bool>::failed();
}

// A customer's table may lead there through another.
void add_joined_tables(Database& database, const Keys& keys, std::set<std::string>& joined)
{
    auto leads_there = [&](const std::string& table) {
        return joined.contains(table) || database.find_table(table);
    };
    std::size_t known = 0;
    do {
        known = joined.size();
        for (std::size_t i = 0; i < keys.names.size(); ++i)
            if (leads_there(keys.tables[i]) || leads_there(keys.other_tables[i]))
                joined.insert({keys.tables[i], keys.other_tables[i]});
    } while (joined.size() != known);
}

int put_aside(Database& database, const std::string& name, const std::string& table,
              const std::string& other_table)
{
    Cvar shown_name, shown;
    if (database.query_row(text_printf("show create table [%s]", table), {&shown_name, &shown}) != 0)
        return warn_or_fail(database); // somebody has dropped it since
    const std::string definition = shown.to_text();
    const std::size_t begin = definition.find(text_printf("CONSTRAINT `%s` FOREIGN KEY ", name));
    if (begin == definition.npos) // an interrupted change did it
        return 0;
    std::string key = definition.substr(begin, definition.find('\n', begin) - begin);
    if (key.ends_with(','))
        key.pop_back();
    if (database.execute_sql({"replace into keys_aside values (?,?,?,?)", name, table, other_table,
                              text_printf("alter table [%s] add %s", table, key)}) != 0)
        return -1;
    return database.execute_sql(text_printf("alter table [%s] drop foreign key [%s]", table, name), nullptr,
                                SqlTrace::on);
}

} // namespace

int put_keys_aside(Database& database, std::string_view collation, std::set<std::string>& tables)
{
    const Read<bool> was_interrupted = are_keys_aside(database);
    if (!was_interrupted.was_read())
        return -1;
    Statement query{keys_of_texts, collation, collation};
    if (*was_interrupted)
        query.add(" union select name,tab,other from keys_aside inner join information_schema.columns c on"
                  " c.table_name in (tab,other) where c.table_schema=database() and c.collation_name<>? and"
                  " substring_index(c.collation_name,'_',1)=substring_index(?,'_',1)",
                  collation, collation);
    Keys keys;
    if (database.query_lists(query, keys.names, keys.tables, keys.other_tables) != 0)
        return -1;
    add_joined_tables(database, keys, tables);
    if (!tables.empty() &&
        database.execute_sql("create table if not exists keys_aside (name varchar(64) primary key,"
                             " tab varchar(64), other varchar(64), statement text)"
                             " engine=InnoDB default character set utf8mb4 collate utf8mb4_bin") != 0)
        return -1;
    for (std::size_t i = 0; i < keys.names.size(); ++i)
        if (tables.contains(keys.tables[i]) &&
            put_aside(database, keys.names[i], keys.tables[i], keys.other_tables[i]) != 0)
            return -1;
    return 0;
}

int bring_keys_back(Database& database)
{
    const Read<bool> are_aside = are_keys_aside(database);
    if (!are_aside.was_read())
        return -1;
    if (!*are_aside)
        return 0;
    std::vector<std::string> statements;
    if (database.query_lists(
            text_printf("select statement from keys_aside where name not in %s", keys_that_are_there),
            statements) != 0)
        return -1;
    for (const std::string& statement : statements)
        if (database.execute_sql(statement, nullptr, SqlTrace::on) != 0)
            trace_printf("%s: %s: %s: %s\n", translate("AVISO"),
                         translate("Una clave ajena del cliente queda quitada hasta un próximo chequeo"),
                         statement, str_flatten_lines(last_error().message));
    if (database.execute_sql(text_printf("delete from keys_aside where name in %s", keys_that_are_there)) !=
        0)
        return -1;
    const Read<int> left = read_value<int>(database, "select count(*) from keys_aside");
    return !left ? -1 : *left == 0 ? database.execute_sql("drop table keys_aside") : 0;
}

} // namespace database
