#include "ado/error_cause.hpp"

#include "ado/sql_tokens.hpp"

#include <algorithm>
#include <initializer_list>

namespace ado {

namespace {

struct Numbers {
    std::initializer_list<int> missing, present, misfit, in_the_way;
    int deadlock = 0;
};

const Numbers of_sqlite{.missing = {}, .present = {}, .misfit = {1299, 1555, 2067}, .in_the_way = {}};
const Numbers of_mysql{
    .missing = {1051, 1054, 1072, 1091, 1146},
    .present = {1050, 1060, 1061},
    .misfit = {1048, 1062, 1153, 1216, 1217, 1242, 1264, 1265, 1292, 1366, 1406, 1451, 1452, 1586, 1690},
    .in_the_way = {1553, 1828, 1829, 1832, 1833},
    .deadlock = 1213};
const Numbers of_sql_server{.missing = {207, 208, 1088, 1911, 3701, 4902, 4924},
                            .present = {1913, 2705, 2714},
                            .misfit = {245, 512, 515, 547, 1505, 2601, 2627, 2628, 8152},
                            .in_the_way = {4922, 5074},
                            .deadlock = 1205};
const Numbers of_oracle{.missing = {904, 942, 1418, 2289},
                        .present = {955, 1408, 1430},
                        .misfit = {1, 1400, 1427, 1441, 1452, 1722, 2291, 2292, 12899},
                        .in_the_way = {1439, 1440},
                        .deadlock = 60};

// Null for an engine that does not number its errors.
const Numbers* numbers_of(std::string_view source)
{
    if (contains_name(source, "MariaDB") || contains_name(source, "MySQL"))
        return &of_mysql;
    if (contains_name(source, "SQL Server"))
        return &of_sql_server;
    return contains_name(source, "Oracle") ? &of_oracle : nullptr;
}

Cause cause_by_number(int number, const Numbers& numbers)
{
    for (auto [list, cause] : {std::pair{numbers.missing, Cause::missing},
                               {numbers.present, Cause::present},
                               {numbers.misfit, Cause::misfit},
                               {numbers.in_the_way, Cause::in_the_way}})
        if (std::ranges::count(list, number) != 0)
            return cause;
    return Cause::failure;
}

// A trigger that names what is not there keeps its table from every change, which must not pass unnoticed:
// "Table 'company.gone' doesn't exist", says MariaDB, of a statement that names no such table.
bool is_of_trigger(const Error& error, std::string_view statement)
{
    constexpr int no_such_column = 1054, no_such_table = 1146;
    if (error.number != no_such_column && error.number != no_such_table)
        return false;
    std::string_view name = error.description;
    name.remove_prefix(std::min(name.find('\'') + 1, name.size()));
    name = name.substr(0, name.find('\''));
    return !SqlTokens{statement}.has_name(name.substr(name.rfind('.') + 1));
}

// SQLite has one code for all that is wrong with a statement; its words do not depend on a language.
Cause cause_by_words(std::string_view words)
{
    if (words.starts_with("no such ") || words.find(" has no column named ") != words.npos)
        return Cause::missing;
    if (words.starts_with("duplicate column name") || words.ends_with(" already exists"))
        return Cause::present;
    if (words.starts_with("error in ")) // "view v after drop column: ..."
        return Cause::in_the_way;
    return Cause::failure;
}

bool begins_with(std::string_view statement, std::string_view words)
{
    return equal_names(statement.substr(0, words.size()), words);
}

} // namespace

Cause cause_of(const Error& error, std::string_view statement)
{
    if (error.code == ErrorCode::constraint && begins_with(statement, "create unique "))
        return Cause::misfit;
    if (error.source == "SQLite") {
        if (error.code != ErrorCode::bad_statement && error.code != ErrorCode::no_table)
            return cause_by_number(error.number, of_sqlite);
        // That runs nothing: the statement or one of its triggers does not fit the tables, in many words.
        return begins_with(statement, "explain ") ? Cause::missing : cause_by_words(error.description);
    }
    const Numbers* numbers = numbers_of(error.source);
    if (numbers == &of_mysql && is_of_trigger(error, statement))
        return Cause::failure;
    if (numbers)
        return cause_by_number(error.number, *numbers);
    return error.code == ErrorCode::no_table ? Cause::missing : Cause::failure;
}

bool is_deadlock(const Error& error)
{
    const Numbers* numbers = numbers_of(error.source);
    return numbers && error.number == numbers->deadlock;
}

} // namespace ado
