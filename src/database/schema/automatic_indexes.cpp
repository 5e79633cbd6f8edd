#include "database/schema/automatic_indexes.hpp"

#include "database/schema/ddl.hpp"

namespace database {

namespace {

std::string joined(std::initializer_list<std::string_view> columns)
{
    std::string text;
    for (std::string_view column : columns)
        if (!column.empty())
            text.append(text.empty() ? "" : "|").append(column);
    return text;
}

// The last one is unique where the table says so.
std::vector<std::string> key_indexes(const TableRecord& table)
{
    std::string key1{table.key1};
    std::string both_keys = joined({table.key1, table.key2});
    switch (table.kind) {
    case TableKind::code:
    case TableKind::detail:
        return {key1};
    case TableKind::typed_code:
        return {key1, both_keys};
    case TableKind::concept_master:
        return {key1, both_keys, joined({"emp", key1}), joined({"emp", both_keys})};
    case TableKind::relation:
        return {key1, std::string{table.key2}, both_keys};
    default:
        return {};
    }
}

bool has_index_of_its_own(const TableRecord& table, const FieldRecord& field)
{
    for (std::string_view column : {table.key1, table.key2, table.order, table.parent})
        if (field.name == column)
            return true;
    return std::ranges::find(table.indexes, field.name, &IndexRecord::columns) != table.indexes.end();
}

} // namespace

std::vector<std::string> automatic_index_statements(const TableRecord& table, EngineType engine)
{
    std::vector<std::string> statements;
    auto add = [&](std::string_view columns, std::string_view name, bool is_unique) {
        IndexKeys keys = is_unique ? IndexKeys::unique : IndexKeys::repeated;
        statements.push_back(index_statement(table.name, columns, name, keys, engine));
    };

    std::vector<std::string> keys = key_indexes(table);
    for (const std::string& columns : keys)
        add(columns, "", &columns == &keys.back() && table.unique_key && table.kind != TableKind::detail);
    if (!table.order.empty())
        add(joined({table.order, table.parent}), "", false);
    for (const IndexRecord& index : table.indexes)
        add(index.columns, index.name, index.unique);
    for (const FieldRecord& field : table.fields) {
        bool is_skipped = engine == EngineType::access && field.plain_on_access;
        if (field.reference && !is_skipped && !has_index_of_its_own(table, field))
            add(field.name, "", false);
    }
    return statements;
}

} // namespace database
