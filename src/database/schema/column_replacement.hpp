#pragma once

#include "database/records/table_definition.hpp"

#include <functional>
#include <string>
#include <string_view>

namespace database {

// Changes that no engine makes in place: another column takes over the values and then the
// name. The old one goes only when every row was copied. All answer 0, or -1 with the reason
// recorded.

// The function copies the values into the column that it is given.
[[nodiscard]] int replace_column(const TableDefinition& table, const FieldRecord& field,
                                 const std::function<int(const FieldRecord&)>& copy);

// Copies all rows at once, as the engine converts them. The value is an SQL expression.
[[nodiscard]] int copy_in_one_statement(const TableDefinition& table, const FieldRecord& from,
                                        const FieldRecord& to, std::string_view value);

// Copies one column into another, row by row. Texts that are too long are cut, and traced.
[[nodiscard]] int copy_column_values(const TableDefinition& table, std::string_view from,
                                     const FieldRecord& to);

// Between texts, memos, bytes and numbers.
[[nodiscard]] int convert_long_column(const TableDefinition& table, const FieldRecord& field,
                                      FieldType old_type);

} // namespace database
