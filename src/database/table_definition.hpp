#pragma once

#include "core/variable.hpp"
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

    // Single columns of single rows. An id of 0 does nothing and succeeds.
    // The value is empty when the row does not exist; read_column tells a failure apart.
    Cvar column(int id, std::string_view column) const;
    int read_column(int id, std::string_view column, Cvar& value) const;
    // Texts and bytes may have any length. A missing row is an error.
    int write_column(int id, std::string_view column, const Cvar& value) const;

private:
    Database* database_;
    const TableRecord* record_;
};

} // namespace database
