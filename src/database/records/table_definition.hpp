#pragma once

#include "core/variable.hpp"
#include "database/records/column_values.hpp"
#include "database/records/table_record.hpp"
#include "database/statement.hpp"
#include "database/verdict.hpp"

#include <initializer_list>
#include <span>
#include <string>
#include <string_view>

namespace database {

using core::Cvar;

class Database;
class DbCursor;

// What happens to the references to a deleted row.
struct Deletion {
    bool check_references = false; // a row that others refer to stays, and the deletion fails
    bool clear_references = false; // others lose their reference; parts of the row go with it
    // Columns that refer to one of several kinds of concepts count when this kind is among them.
    std::string_view alternative = {};
};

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
    // The value is empty when the row does not exist; column answers an empty one after a failure too,
    // which its database counts.
    Cvar column(int id, std::string_view column) const;
    Status read_column(int id, std::string_view column, Cvar& value) const;
    // Numbers, texts and bytes of any length, in one statement. A missing row is an error.
    Status write_column(int id, std::string_view column, const Cvar& value) const;
    Status write_columns(int id, const ColumnValues& values) const;

    // Makes a row and answers its id, which is a new one unless it is given. The row goes to the end of
    // its list and gets the default values of its table.
    Read<int> create_record(ColumnValues values = {}, int id = 0) const;
    // The same by the key columns of the table, of which the second may be left open.
    Read<int> create_with_keys(const Cvar& key1, const Cvar& key2 = {}, ColumnValues values = {},
                               int id = 0) const;
    // The highest position in a list: in the one of a parent row, and of a group in a table of
    // typed codes. 0 stands for all, and is the answer when there is none.
    Read<int> next_position(int parent, int group) const;
    Read<int> next_counter_id() const; // from table tal_ides

    // The id of a row, 0 when there is none.
    Read<int> find_id(const Statement& condition) const; // {"tip=? order by fec desc", type}
    Read<int> find_id_by_code(std::string_view code) const;
    Read<int> find_id_by_code_in_company(std::string_view code) const; // or shared, with company 0
    Read<int> find_id_by_keys(const Cvar& key1, const Cvar& key2) const;
    Read<int> find_id_by_company_keys(int company, const Cvar& key1, const Cvar& key2) const;

    // Several columns of a row, empty when it does not exist; or all of them, to be edited.
    Status read_by_id(int id, std::string_view columns, std::initializer_list<Cvar*> values) const;
    Status open_by_id(int id, DbCursor& row) const;

    // Changes of rows: all that an operation does is stored, or nothing. A database that is not
    // editable keeps its rows; only the deletions by condition call that an error.
    Status save_record(int id, const ColumnValues& values) const;
    Status delete_record(int id, const Deletion& deletion = {}) const;
    Status delete_records(std::span<const int> ids, const Deletion& deletion = {}) const;
    Status delete_where(const Statement& condition, int* deleted = nullptr) const; // "" for all rows
    // The rows whose link column holds the id of a row of another table that meets the condition.
    Status delete_joined(std::string_view other, std::string_view link, const Statement& condition) const;

    // Whether a row may go: refused when one of another table refers to it.
    Verdict check_references(int id, std::string_view alternative = {},
                             std::span<const std::string_view> excluded_tables = {}) const;
    Status clear_references(int id, std::string_view alternative = {}) const;

    // Puts the rows in front of the last one given, or at the end of the list when that is 0.
    Status move_ordered_rows(std::span<const int> ids, int parent) const;
    Status move_row(int id, int destination, int parent) const;

private:
    Database* database_;
    const TableRecord* record_;
};

// The value as the column keeps it, so that every engine stores the same: a number for a column
// of numbers, say. Throws an ado::Error when it cannot be one.
Cvar value_for_column(const FieldRecord& field, const Cvar& value, EngineType engine);

} // namespace database
