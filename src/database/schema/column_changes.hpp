#pragma once

#include "database/database.hpp"
#include "database/records/table_definition.hpp"
#include "database/schema/ddl.hpp"

#include <string>
#include <string_view>

namespace database {

// Changes of single columns of existing tables. Each answers 0, or -1 with the reason recorded;
// what happens on the way goes to the trace.

ColumnStorage storage_of(const Database& database);
void trace_warning(); // the last error, when the work goes on in spite of it
// After a statement that failed. Where the reason is only the shape of the tables (something is not there,
// is there already, is held by something that people have added, or their rows do not fit), a warning and 0;
// else -1.
[[nodiscard]] int warn_or_fail(const Database& database);

// Not when a trigger names it, which would refuse every later change of a row.
[[nodiscard]] int drop_column(const TableDefinition& table, std::string_view column,
                              SqlTrace trace = SqlTrace::off);

// The same with the indexes that hold it, which engines refuse to do or would cut.
[[nodiscard]] int drop_indexed_column(const TableDefinition& table, std::string_view column);

// Gives an existing column the type of its definition.
[[nodiscard]] int change_column(const TableDefinition& table, const FieldRecord& field);

// SQL Server keeps a column's default as a constraint with a name, which stands in the way of
// changes. The name is empty when there is none.
std::string default_constraint_name(const TableDefinition& table, std::string_view column);
[[nodiscard]] int drop_default_constraint(const TableDefinition& table, std::string_view column);

// Writes the default of its type into every row of a column that has no value, or into those of
// all columns. The step among others shows in the progress.
struct WorkStep {
    int number = 0;
    int count = 0;
};
[[nodiscard]] int fill_null_values(const TableDefinition& table, WorkStep step = {},
                                   std::string_view column = {});

} // namespace database
