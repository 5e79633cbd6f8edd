#include "database/records/record_copy.hpp"

#include "core/error_record.hpp"
#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"
#include "database/cursor.hpp"

namespace database {

using namespace core;

namespace {

bool identifies_row(const TableRecord& table, std::string_view column)
{
    if (same_name(column, "ide"))
        return true;
    bool is_key1 = same_name(column, table.key1);
    bool is_key2 = same_name(column, table.key2);
    switch (table.kind) {
    case TableKind::code:
    case TableKind::detail:
        return is_key1;
    case TableKind::concept_master:
        return is_key1 || is_key2 || same_name(column, "emp");
    case TableKind::typed_code:
    case TableKind::relation:
        return is_key1 || is_key2;
    default:
        return false;
    }
}

} // namespace

Status copy_record_between_databases(const TableDefinition& from, int source_id, const TableDefinition& to,
                                     int destination_id)
{
    if (source_id == 0 || destination_id == 0)
        return Status::done;
    DbCursor source{from.database()};
    if (source.open_cursor({text_printf("select * from %s where ide=?", from.name()), source_id}) != 0)
        return Status::failed;
    if (source.at_end())
        return error_printf("%s: %s (%d)", from.name(), translate("No encontrado registro con ide"),
                            source_id);

    ColumnValues values;
    for (int column = 0; column < source.field_count(); ++column) {
        std::string name = source.field_name(column);
        bool is_known = from.record().find_field(name) && to.record().find_field(name);
        if (is_known && !identifies_row(from.record(), name))
            values.set(name, source.value_at(column));
    }
    return to.write_columns(destination_id, values);
}

} // namespace database
