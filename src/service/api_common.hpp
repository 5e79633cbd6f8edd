#pragma once

#include "database/cursor.hpp"
#include "dictionary/company_database.hpp"
#include "service/errors.hpp"
#include "variant/bundle.hpp"

#include <functional>
#include <source_location>
#include <string>
#include <string_view>

namespace service {

using database::Statement;
using dictionary::CompanyDatabase;

// The value that a reply shows for a cell.
vti::avariant cvar_to_value(const core::Cvar& value, database::FieldType type);

// Reads the current row of a query as replies show it.
class RowReader {
public:
    explicit RowReader(const database::DbCursor& cursor);

    vti::avariant value(int column) const
    {
        return cvar_to_value(cursor_.value_at(column), columns_[column].type);
    }
    vti::ibundle row() const; // the columns under their names

private:
    struct Column {
        std::string name;
        database::FieldType type;
    };
    const database::DbCursor& cursor_;
    std::vector<Column> columns_;
};

// How commands read and write the company database: rows come as bundles whose keys are the
// columns' names, and every failure is thrown as the error that the client gets. Statements are
// logged with the position of the caller and without their values.
class ApiCommon {
public:
    using Position = std::source_location;

    explicit ApiCommon(CompanyDatabase& database)
        : database_(database)
    {
    }

    CompanyDatabase& database() const { return database_; }

    // Until the visitor answers false.
    void each_row(const Statement& statement, const std::function<bool(const RowReader&)>& visit,
                  Position where = Position::current());
    // Sees each row and may change it; a row that it empties is left out.
    using RowCallback = std::function<void(vti::ibundle& row)>;
    vti::ivarray query_rows(const Statement& statement, const RowCallback& each = {},
                            Position where = Position::current());
    // The first column of every row in which it has a value.
    vti::ivarray query_values(const Statement& statement, Position where = Position::current());
    // Every row under the text of its first column.
    vti::ibundle query_keyed_rows(const Statement& statement, Position where = Position::current());

    // Of the first row; empty without one.
    vti::ibundle read_row(const Statement& statement, Position where = Position::current());
    vti::ivariant read_value(const Statement& statement, Position where = Position::current());
    std::string query_string(const Statement& statement, Position where = Position::current());
    int query_long(const Statement& statement,
                   Position where = Position::current()); // 0 for what is no number

    // Throws that a record was not found when a count of rows is 0.
    void require_row(const Statement& count, std::string_view name, Position where = Position::current());

    // Does all of the work or nothing: what it throws undoes it. The database is locked against
    // the other writers of the service, on this host and on any other, so what the work reads
    // holds until it has written. Each of the two writes below is such a work, or part of one.
    void in_transaction(const std::function<void()>& work);

    int execute(const Statement& statement, Position where = Position::current()); // how many rows changed

    // Writes into the row of an id, or into a new one for 0, and answers its id.
    int save_record(std::string_view table, int id, const database::ColumnValues& values,
                    Position where = Position::current());

private:
    CompanyDatabase& database_;
    bool is_in_transaction_ = false;
};

// Throws the last error of the floors below when their step failed.
void check(core::Status result, std::source_location where = std::source_location::current());

} // namespace service
