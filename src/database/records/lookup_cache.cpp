#include "database/records/lookup_cache.hpp"

#include "core/text/text_printf.hpp"

namespace database {

namespace {

constexpr std::string_view queries = "*SQL*"; // in place of a table

} // namespace

template <typename MakeQuery>
Status LookupCache::find(std::string_view table, std::string_view column, int id, Cvar& value,
                         MakeQuery make_query)
{
    value.clear();
    if (id == 0 || table.empty() || column.empty())
        return Status::done;
    if (stamp_ != database_.stamp())
        clear();
    auto known = values_.find(Key{table, column, id});
    if (known == values_.end()) {
        if (database_.query_scalar(make_query(), value) != 0)
            return Status::failed;
        known = values_.emplace(Key{table, column, id}, value).first;
    }
    value = known->second;
    return Status::done;
}

Status LookupCache::lookup(std::string_view table, std::string_view column, int id, Cvar& value)
{
    return find(table, column, id, value, [&] {
        return Statement{core::text_printf("select [%s] from %s where ide=?", column, table), id};
    });
}

Cvar LookupCache::get(std::string_view table, std::string_view column, int id)
{
    Cvar value;
    if (!lookup(table, column, id, value))
        database_.count_failed_read();
    return value;
}

Status LookupCache::lookup_sql(std::string_view key, const Statement& query, Cvar& value)
{
    return find(queries, key, 1, value, [&] { return query; });
}

Cvar LookupCache::get_sql(std::string_view key, const Statement& query)
{
    Cvar value;
    if (!lookup_sql(key, query, value))
        database_.count_failed_read();
    return value;
}

void LookupCache::clear()
{
    values_.clear();
    stamp_ = database_.stamp();
}

} // namespace database
