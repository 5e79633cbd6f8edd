#include "database/schema/table_catalogue.hpp"

#include "core/text/splitting.hpp"
#include "database/cursor.hpp"
#include "database/database.hpp"
#include "database/schema/column_types.hpp"

#include <algorithm>

namespace database {

int table_exists(const TableDefinition& table)
{
    DbCursor rows{table.database()};
    if (rows.open_schema(ado::Schema::tables, {"", "", std::string{table.name()}, "TABLE"}) != 0)
        return -1;
    return rows.at_end() ? 0 : 1;
}

int read_reported_columns(const TableDefinition& table, std::vector<ReportedColumn>& columns)
{
    columns.clear();
    DbCursor rows{table.database()};
    if (rows.open_schema(ado::Schema::columns, {"", "", std::string{table.name()}}) != 0)
        return -1;
    for (; !rows.at_end(); rows.move_next()) {
        ReportedColumn column;
        column.name = rows.value("COLUMN_NAME").text();
        column.data_type = static_cast<ado::DataType>(rows.value("DATA_TYPE").to_int());
        column.scale = rows.value("NUMERIC_SCALE").to_int();
        column.type = ado_type_to_field_type(column.data_type, column.scale);
        if (column.type == FieldType::text)
            column.length = rows.value("CHARACTER_MAXIMUM_LENGTH").to_int();
        columns.push_back(std::move(column));
    }
    return 0;
}

int read_reported_indexes(const TableDefinition& table, std::vector<ReportedIndex>& indexes)
{
    indexes.clear();
    DbCursor rows{table.database()};
    if (rows.open_schema(ado::Schema::indexes, {"", "", "", "", std::string{table.name()}}) != 0)
        return -1;
    for (; !rows.at_end(); rows.move_next()) { // one for each column, those of an index together
        const std::string& name = rows.value("INDEX_NAME").text();
        if (indexes.empty() || indexes.back().name != name)
            indexes.push_back(
                {name, "", rows.value("UNIQUE").to_bool(), rows.value("PRIMARY_KEY").to_bool()});
        std::string& columns = indexes.back().columns;
        columns += (columns.empty() ? "" : "|") + rows.value("COLUMN_NAME").text();
    }
    return 0;
}

int read_indexes_of(const TableDefinition& table, std::string_view column,
                    std::vector<ReportedIndex>& indexes)
{
    if (read_reported_indexes(table, indexes) != 0)
        return -1;
    std::erase_if(indexes, [&](const ReportedIndex& index) {
        return index.is_primary_key ||
               std::ranges::none_of(core::split_to_list(index.columns, '|'),
                                    [&](auto& held) { return same_name(held, column); });
    });
    return 0;
}

} // namespace database
