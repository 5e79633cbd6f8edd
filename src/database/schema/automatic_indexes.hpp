#pragma once

#include "database/engine.hpp"
#include "database/records/table_record.hpp"

#include <string>
#include <vector>

namespace database {

// The CREATE INDEX statements of all that a table is searched by: its keys, its order, the
// declared indexes and every column that refers to another table. The index on ide is not
// among them: it comes with the table.
std::vector<std::string> automatic_index_statements(const TableRecord& table, EngineType engine);

} // namespace database
