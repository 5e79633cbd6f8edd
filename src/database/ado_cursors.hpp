#pragma once

#include "ado/recordset.hpp"
#include "database/statement.hpp"

#include <functional>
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

// Hears of rows that take long to arrive: at most once a second how many there are, and then that all
// can be read. The numbers are those of the messages that a window gets (forms/fetch_messages.hpp).
enum class FetchEvent { progress = 1224, complete = 1225 };
using FetchListener = std::function<void(FetchEvent event, int rows)>;

// Like the recordset under it, this one throws its errors; the cursors below catch them.
class CADORecordset : public ado::Recordset {
public:
    explicit CADORecordset(CADODatabase& database)
        : database_(database)
    {
    }
    // A statement, which is translated for the connection, or the path of an ".xml" file.
    void Open(const Statement& source, ado::Use use = ado::Use::reading);
    // The same while windows stay alive. They find it closed until the rows are complete.
    void Fetch(const Statement& source, ado::Use use, const FetchListener& listener);
    bool IsEmpty() const { return !is_open() || record_count() == 0; }

protected:
    CADODatabase& database_;

private:
    int openings_ = 0;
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
    enum class Errors { shown, silent }; // they are recorded either way
    // Without a statement: what SetQuery says. With a listener, windows stay alive meanwhile.
    int Load(const Statement& statement = "", Errors errors = Errors::shown,
             const FetchListener& listener = {});
    void Close();
    // The conditions are parts of a statement, and so never texts from outside.
    void SetQuery(std::string_view table, std::string_view condition, std::string_view order);
    void SetWhere(std::string_view condition) { condition_ = condition; }
    void SetOrder(std::string_view order) { order_ = order; }
    std::string build_cursor_select() const;

    int Goto(int row); // beside the rows: -1 without moving, which is nothing to show to a user
    void Rewind() { current_row_ = -1; }
    int current_row() const { return current_row_; } // reached by Goto; -1 before any
    Ccursor& Row(int row);                           // on that row, for AdoFieldRef
    int Find(std::string_view criteria);             // the row, or -1 without moving

private:
    std::string table_;
    std::string condition_;
    std::string order_;
    int current_row_ = -1;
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
