#include "database/records/held_references.hpp"

#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "database/database.hpp"
#include "database/transaction_scope.hpp"

#include <algorithm>
#include <map>

namespace database {

using namespace core;

namespace {

bool is_concept(const TableRecord* table)
{
    return table && (table->kind == TableKind::concept_master || !table->base.empty());
}

// "(?,?,?)" with the ids
Statement in_list(const std::map<int, std::string_view>& concepts)
{
    Statement list{"("};
    for (const auto& [id, column] : concepts)
        list.add(list.values.empty() ? "?" : ",?", id);
    return list.add(")");
}

// Answers which of them exist. Where the engine can, those who name a concept do not wait for each other,
// only for who deletes it.
Status lock_concepts(Database& database, const std::map<int, std::string_view>& concepts,
                     std::vector<int>& found)
{
    const Statement ids = in_list(concepts);
    Statement query{"select ide from con where ide in "};
    query.add(ids);
    switch (database.engine_type()) {
    case EngineType::mysql:
    case EngineType::mariadb:
        query.add(" lock in share mode");
        break;
    case EngineType::sqlite: // lets one write at a time
        break;
    default:
        if (database.execute_sql(Statement{"update con set tip=tip where ide in "}.add(ids)) != 0)
            return Status::failed;
    }
    return database.query_int_list(query, found);
}

} // namespace

Status hold_references(TransactionScope& scope, const TableDefinition& table, int id,
                       const ColumnValues& values)
{
    std::map<int, std::string_view> named; // columns by concept: locked in this order by all
    for (const auto& [column, value] : values)
        if (const FieldRecord* field = table.record().find_field(column);
            field && is_concept(field->reference) && value.to_int() > 0)
            named.emplace(value.to_int(), column);
    if (named.empty() || table.database().is_admin())
        return Status::done;

    std::vector<int> found;
    if (scope.begin_transaction() != 0 || !lock_concepts(table.database(), named, found))
        return Status::failed;
    for (const auto& [concept_id, column] : named) {
        if (std::ranges::find(found, concept_id) != found.end())
            continue;
        Cvar stored;
        if (!table.read_column(id, column, stored))
            return Status::failed;
        if (stored.to_int() != concept_id)
            return error_printf("%s (%s.%s=%d)", translate("El concepto ya no existe"), table.name(), column,
                                concept_id);
    }
    return Status::done;
}

} // namespace database
