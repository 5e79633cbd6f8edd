#pragma once

#include "ado/recordset.hpp"
#include "database/statement.hpp"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace database {

// Cursors that need a connection alone, not a Database. Migrations, recalculations and grids
// read with them; everything else uses DbCursor.

// The connection of an open Database, or one of its own that is still to be opened.
class CADODatabase {
public:
    explicit CADODatabase(std::shared_ptr<ado::Connection> connection = std::make_shared<ado::Connection>())
        : connection_(std::move(connection))
    {
    }
    bool IsOpen() const { return connection_ && connection_->is_open(); }
    ado::Connection& connection() const { return *connection_; }

private:
    std::shared_ptr<ado::Connection> connection_;
};

// Like the recordset under it, this one throws its errors; the cursors below catch them.
class CADORecordset : public ado::Recordset {
public:
    explicit CADORecordset(CADODatabase& database)
        : database_(database)
    {
    }
    // A statement, which is translated for the connection, or the path of an ".xml" file.
    void Open(const Statement& source, ado::Use use = ado::Use::reading);
    bool IsEmpty() const { return !is_open() || record_count() == 0; }

protected:
    CADODatabase& database_;
};

// One field of a recordset, found once by its name.
class AdoFieldRef {
public:
    AdoFieldRef(const ado::Recordset& rows, std::string_view field)
        : rows_(rows)
        , field_(rows.field_index(field))
    {
    }
    const Cvar& value() const { return rows_.value(field_); }

private:
    const ado::Recordset& rows_;
    int field_;
};

// Goes to rows by their number, from 0. Operations answer -1 with the reason in the last-error
// record.
class Ccursor : public CADORecordset {
public:
    using CADORecordset::CADORecordset;

    int Count() const { return is_open() ? record_count() : 0; }
    int Load(const Statement& statement = ""); // without one: what SetQuery says
    // The conditions are parts of a statement, and so never texts from outside.
    void SetQuery(std::string_view table, std::string_view condition, std::string_view order);
    void SetWhere(std::string_view condition) { condition_ = condition; }
    void SetOrder(std::string_view order) { order_ = order; }
    std::string build_cursor_select() const;

    int Goto(int row);
    Ccursor& Row(int row);               // on that row, for AdoFieldRef
    int Find(std::string_view criteria); // the row, or -1 without moving

private:
    std::string table_;
    std::string condition_;
    std::string order_;
};

// Reads a whole result at once and answers its cells from memory.
class CQcursor {
public:
    explicit CQcursor(CADODatabase& database)
        : database_(database)
    {
    }
    int Open(const Statement& statement);
    int Count() const { return static_cast<int>(rows_.size()); }
    const Cvar& Value(int row, int column) const; // empty beside the result

private:
    CADODatabase& database_;
    std::vector<std::vector<Cvar>> rows_;
};

} // namespace database
