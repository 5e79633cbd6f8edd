#pragma once

#include "database/records/table_definition.hpp"

namespace database {

// Copies the columns of one existing row into another, of the same table or of one like it.
// What identifies the destination stays: its id, its keys and, for a concept, its company.
Status copy_record_between_databases(const TableDefinition& from, int source_id, const TableDefinition& to,
                                     int destination_id);

} // namespace database
