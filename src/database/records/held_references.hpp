#pragma once

#include "database/verdict.hpp"

namespace database {

class ColumnValues;
class TableDefinition;
class TransactionScope;

// For who is about to write these columns of a row, or of a new one when the id is 0: nobody deletes a
// concept that they name until the transaction ends, which is begun for it. A concept that is gone is an
// error, unless the row named it already, or an administrator is at work, who may also delete what others
// refer to.
Status hold_references(TransactionScope& scope, const TableDefinition& table, int id,
                       const ColumnValues& values);

} // namespace database
