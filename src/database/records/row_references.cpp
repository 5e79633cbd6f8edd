#include "core/error_record.hpp"
#include "core/text/text.hpp"
#include "core/text/tokens.hpp"
#include "core/translation/translation.hpp"
#include "database/database.hpp"
#include "database/transaction_scope.hpp"

#include <algorithm>
#include <functional>

namespace database {

using namespace core;

namespace {

bool is_in_list(std::string_view names, std::string_view name) // "cli|ref"
{
    while (auto other = str_token(names, '|'))
        if (same_name(*other, name))
            return true;
    return false;
}

// The columns that may refer to a row of this table.
std::vector<ReferenceRecord> references_to(const TableDefinition& table, std::string_view alternative)
{
    Database& database = table.database();
    std::vector<ReferenceRecord> references;
    for (auto& [referrer, field] : table.record().referrers) {
        if (!alternative.empty() && !field->alternatives.empty() &&
            !is_in_list(field->alternatives, alternative))
            continue;
        if (database.role() == DatabaseRole::system && !database.is_system_table(referrer->name))
            continue; // a system database has few of the tables
        references.push_back({referrer, field});
    }
    return references;
}

// Rows that are part of the one that this column names: lines of a document, say.
bool names_owner(const TableRecord& table, std::string_view column)
{
    return (table.kind == TableKind::detail && column == table.key1) ||
           (table.kind == TableKind::relation && is_one_of(column, table.key1, table.key2));
}

bool groups_codes(const TableRecord& table, std::string_view column)
{
    return table.kind == TableKind::typed_code && column == table.key1;
}

// What refers to the row is the recorded reason.
Verdict refuse(std::string_view table, const TableDefinition& referrer, std::string_view column, int id)
{
    Database& database = referrer.database();
    int row = database.find_first_id(referrer.name(), column, id);
    std::string caption = row > 0 ? database.record_caption(referrer.record(), row) : "";
    if (!caption.empty())
        caption = text_printf("\n\n( %s )", caption);
    error_printf("%s: %s: %s %s (%s.%s)%s", table, translate("Existen referencias al registro"),
                 translate("Tabla"), referrer.name(), referrer.record().description, column, caption);
    return Verdict::refused;
}

Status clear_reference(const TableDefinition& referrer, std::string_view column, int id)
{
    Database& database = referrer.database();
    if (groups_codes(referrer.record(), column))
        return Status::done;
    if (!names_owner(referrer.record(), column))
        return database.execute_sql(
            {text_printf("update %s set [%s]=0 where [%s]=?", referrer.name(), column, column), id});
    std::vector<int> parts;
    if (database.query_int_list({text_printf("select ide from %s where [%s]=?", referrer.name(), column), id},
                                parts) != 0)
        return Status::failed;
    return referrer.delete_records(parts, {.clear_references = true});
}

} // namespace

Verdict TableDefinition::check_references(int id, std::string_view alternative,
                                          std::span<const std::string_view> excluded_tables) const
{
    if (id == 0)
        return Verdict::allowed;
    for (auto [referrer, field] : references_to(*this, alternative)) {
        if (std::ranges::any_of(excluded_tables, std::bind_front(same_name, referrer->name)))
            continue;
        if (int found = database_->row_exists(referrer->name, field->name, id); found != 0)
            return found < 0 ? Verdict::failed : refuse(name(), {*database_, *referrer}, field->name, id);
    }
    return Verdict::allowed;
}

Status TableDefinition::clear_references(int id, std::string_view alternative) const
{
    if (id == 0)
        return Status::done;
    TransactionScope scope{*database_};
    if (scope.begin_transaction() != 0)
        return Status::failed;
    for (auto [referrer, field] : references_to(*this, alternative))
        if (!clear_reference({*database_, *referrer}, field->name, id))
            return Status::failed;
    return scope.commit_transaction();
}

} // namespace database
