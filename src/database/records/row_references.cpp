#include "core/error_record.hpp"
#include "core/text/text.hpp"
#include "core/text/tokens.hpp"
#include "core/translation/translation.hpp"
#include "database/database.hpp"
#include "database/transaction_scope.hpp"

#include <algorithm>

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
template <typename Visit>
int for_each_reference(const TableDefinition& table, std::string_view alternative, Visit visit)
{
    Database& database = table.database();
    for (auto& [referrer, field] : table.record().referrers) {
        if (!alternative.empty() && !field->alternatives.empty() &&
            !is_in_list(field->alternatives, alternative))
            continue;
        if (database.role() == DatabaseRole::system && !database.is_system_table(referrer->name))
            continue; // a system database has few of the tables
        if (int result = visit(TableDefinition{database, *referrer}, field->name); result != 0)
            return result;
    }
    return 0;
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

// 1, with what refers to the row as the recorded reason.
int refuse(std::string_view table, const TableDefinition& referrer, std::string_view column, int id)
{
    Database& database = referrer.database();
    int row = database.find_first_id(referrer.name(), column, id);
    std::string caption = row > 0 ? database.record_caption(referrer.record(), row) : "";
    if (!caption.empty())
        caption = text_printf("\n\n( %s )", caption);
    error_printf("%s: %s: %s %s (%s.%s)%s", table, translate("Existen referencias al registro"),
                 translate("Tabla"), referrer.name(), referrer.record().description, column, caption);
    return 1;
}

} // namespace

int TableDefinition::check_references(int id, std::string_view alternative,
                                      std::span<const std::string_view> excluded_tables) const
{
    if (id == 0)
        return 0;
    return for_each_reference(
        *this, alternative, [&](const TableDefinition& referrer, std::string_view column) {
            if (std::ranges::any_of(excluded_tables,
                                    [&](auto excluded) { return same_name(excluded, referrer.name()); }))
                return 0;
            int found = database_->row_exists(referrer.name(), column, id);
            return found == 1 ? refuse(name(), referrer, column, id) : found;
        });
}

int TableDefinition::clear_references(int id, std::string_view alternative) const
{
    if (id == 0)
        return 0;
    TransactionScope scope{*database_};
    if (scope.begin_transaction() != 0)
        return -1;
    int result =
        for_each_reference(*this, alternative, [&](const TableDefinition& referrer, std::string_view column) {
            if (groups_codes(referrer.record(), column))
                return 0;
            if (!names_owner(referrer.record(), column))
                return database_->execute_sql(
                    {text_printf("update %s set [%s]=0 where [%s]=?", referrer.name(), column, column), id});
            std::vector<int> parts;
            if (database_->query_int_list(
                    {text_printf("select ide from %s where [%s]=?", referrer.name(), column), id}, parts) !=
                0)
                return -1;
            return referrer.delete_records(parts, {.clear_references = true});
        });
    return result == 0 ? scope.commit_transaction() : result;
}

} // namespace database
