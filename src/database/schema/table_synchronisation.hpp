#pragma once

#include "database/schema/column_types.hpp"
#include "database/schema/table_catalogue.hpp"

namespace database {

// Makes a table of an open database as its definition says: creates it with its indexes when it
// is missing, else adds what columns and indexes are missing and converts the columns whose type
// or length differs. Each step is traced. An index or a length that the rows do not fit is a warning. A
// failure on an existing table does not stop the rest, but the answer is -1 with its reason.
enum class Misfits { warn, expect }; // whose rows are still to be converted
[[nodiscard]] int sync_table_definition(const TableDefinition& table, Misfits misfits = Misfits::warn);

// 1 when rows of a table that is there once did not fit one, else 0; -1 after an error.
int lacks_unique_index(const TableDefinition& table);

// The same for every table of the dictionary, unless the user interrupts it.
[[nodiscard]] int check_database(Database& database);

// Whether a column is to be changed.
bool column_differs(const FieldRecord& field, const ReportedColumn& reported, EngineType engine,
                    ColumnStorage storage);

} // namespace database
