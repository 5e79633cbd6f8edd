#pragma once

#include "database/schema/ddl.hpp"
#include "database/schema/table_catalogue.hpp"

namespace database {

// Oracle keeps real numbers as FLOAT or as DECIMAL, as the company wishes, and changes neither
// into the other while a column holds values.
enum class OracleNumbers { kept, to_decimal, to_float };

OracleNumbers oracle_numbers_of(const FieldRecord& field, const ReportedColumn& reported, EngineType engine,
                                ColumnStorage storage);

// Moves the values into a second column, changes the empty one and brings them back. The second
// column stays in the table with its values. Answers 0, or -1 with the reason recorded.
[[nodiscard]] int convert_oracle_numbers(const TableDefinition& table, const FieldRecord& field,
                                         OracleNumbers conversion);

} // namespace database
