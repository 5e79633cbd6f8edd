#pragma once

#include "database/database.hpp"

#include <map>
#include <string>
#include <string_view>
#include <tuple>

namespace database {

// Remembers values that business code reads again and again: the description of a product, the
// rate of a currency. It belongs to who uses it, for one piece of work: a value stays as it was
// first read until the database is connected anew or undoes a transaction. Where only a value is answered, it
// is empty after an error, which the database counts.
class LookupCache {
public:
    explicit LookupCache(Database& database)
        : database_(database)
        , stamp_(database.stamp())
    {
    }

    // The value of a column of a row, which is empty without an id and when the row does not exist. An
    // error is not remembered: the next call asks again.
    Status lookup(std::string_view table, std::string_view column, int id, Cvar& value);
    Cvar get(std::string_view table, std::string_view column, int id);

    // The first value that a query finds. The key stands for the query with its values.
    Status lookup_sql(std::string_view key, const Statement& query, Cvar& value);
    Cvar get_sql(std::string_view key, const Statement& query);

    void clear();

private:
    using Key = std::tuple<std::string, std::string, int>; // table, column and id
    template <typename MakeQuery>
    Status find(std::string_view table, std::string_view column, int id, Cvar& value, MakeQuery make_query);

    Database& database_;
    std::uint64_t stamp_;
    std::map<Key, Cvar, std::less<>> values_;
};

} // namespace database
