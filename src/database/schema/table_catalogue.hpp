#pragma once

#include "ado/recordset.hpp"
#include "database/records/table_definition.hpp"

#include <string>
#include <vector>

namespace database {

// What an open database itself knows of a table. All answer -1 after an error.

int table_exists(const TableDefinition& table); // 1 or 0

struct ReportedColumn {
    std::string name;
    FieldType type = FieldType::none;
    int length = 0; // of a text
    ado::DataType data_type = ado::DataType::empty;
    int scale = 0;
};
int read_reported_columns(const TableDefinition& table, std::vector<ReportedColumn>& columns);

struct ReportedIndex {
    std::string name;
    std::string columns; // "emp|tip"
    bool is_unique = false;
    bool is_primary_key = false;
};
int read_reported_indexes(const TableDefinition& table, std::vector<ReportedIndex>& indexes);
// Those that hold a column, but for the key.
int read_indexes_of(const TableDefinition& table, std::string_view column,
                    std::vector<ReportedIndex>& indexes);

} // namespace database
