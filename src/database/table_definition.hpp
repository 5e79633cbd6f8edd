#pragma once

#include "core/variable.hpp"
#include "database/column_values.hpp"
#include "database/table_record.hpp"

#include <string>
#include <string_view>

namespace database {

using core::Cvar;

class Database;

// One table of one open database: a light value, made where it is needed.
class TableDefinition {
public:
    TableDefinition(Database& database, const TableRecord& record)
        : database_(&database)
        , record_(&record)
    {
    }

    Database& database() const { return *database_; }
    const TableRecord& record() const { return *record_; }
    std::string_view name() const { return record_->name; }

    // Columns of single rows. An id of 0 does nothing and succeeds.
    // The value is empty when the row does not exist; read_column tells a failure apart.
    Cvar column(int id, std::string_view column) const;
    int read_column(int id, std::string_view column, Cvar& value) const;
    // Numbers, texts and bytes of any length, in one statement. A missing row is an error.
    int write_column(int id, std::string_view column, const Cvar& value) const;
    int write_columns(int id, const ColumnValues& values) const;

    // Makes a row and answers its id, which is a new one unless it is given; 0 after an error.
    // The row goes to the end of its list and gets the default values of its table.
    int create_record(ColumnValues values = {}, int id = 0) const;
    // The highest position in a list: in the one of a parent row, and of a group in a table of
    // typed codes. 0 stands for all, and is the answer when there is none; -1 after an error.
    int next_position(int parent, int group) const;
    int next_counter_id() const; // from table tal_ides; 0 after an error

private:
    Database* database_;
    const TableRecord* record_;
};

// The value as the column keeps it, so that every engine stores the same: a number for a column
// of numbers, say. Throws an ado::Error when it cannot be one.
Cvar value_for_column(const FieldRecord& field, const Cvar& value);

} // namespace database
