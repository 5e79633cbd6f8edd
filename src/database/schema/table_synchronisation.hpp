#pragma once

#include "database/schema/column_types.hpp"
#include "database/schema/table_catalogue.hpp"

namespace database {

// Makes a table of an open database as its definition says: creates it with its indexes when it
// is missing, else adds what columns and indexes are missing and converts the columns whose type
// or length differs. Each step is traced. Failures on an existing table are traced too and do
// not stop the rest; -1 means that the table could not be created or examined.
[[nodiscard]] int sync_table_definition(const TableDefinition& table);

// The same for every table of the dictionary, unless the user interrupts it.
[[nodiscard]] int check_database(Database& database);

// Whether a column is to be changed.
bool column_differs(const FieldRecord& field, const ReportedColumn& reported, EngineType engine,
                    ColumnStorage storage);

} // namespace database
