#pragma once

#include "ado/recordset.hpp"
#include "database/column_values.hpp"
#include "database/statement.hpp"
#include "database/table_record.hpp"

#include <chrono>
#include <functional>
#include <span>
#include <string>
#include <string_view>

namespace database {

class Database;

// Walks the rows of a query and, opened for editing, writes them back.
//
//     DbCursor cursor{database};
//     if (cursor.open_cursor({"select ide, cod from con where emp=?", company}) != 0)
//         return -1;
//     for (; !cursor.at_end(); cursor.move_next())
//         use(cursor.value("ide").to_int(), cursor.value("cod").text());
class DbCursor {
public:
    explicit DbCursor(Database& database)
        : database_(database)
    {
    }
    DbCursor(const DbCursor&) = delete;
    DbCursor& operator=(const DbCursor&) = delete;

    // A statement, a table's name alone, or the path of an ".xml" file with saved rows.
    enum class Use { reading, editing };
    int open_cursor(const Statement& statement, Use use = Use::reading);
    // For a person who waits: asks now and then whether to go on, and gives up when told so.
    using KeepWaiting = std::function<bool(std::chrono::milliseconds elapsed)>;
    int open_cursor(const Statement& statement, Use use, const KeepWaiting& keep_waiting);
    int open_schema(ado::Schema schema, std::span<const std::string> restrictions = {});
    int close();
    bool is_open() const { return rows_.is_open(); }

    int move_first();
    int move_last();
    int move_next();
    bool at_end() const;
    int record_count() const;
    // Goes to the first row that meets "column='value'", or to the end when none does.
    int find(std::string_view criteria);

    int field_count() const;
    std::string field_name(int index) const;
    FieldType field_type(std::string_view field) const;
    bool is_long_field(std::string_view field) const;
    std::string base_table_name(int index) const; // empty for an expression

    // Of the current row, valid until the cursor closes; an empty one without such a field.
    const Cvar& value(std::string_view field) const;
    const Cvar& value_at(int index) const;
    // The same for callers that must tell an empty value from a failure.
    int read_value(std::string_view field, Cvar& value) const;
    int read_value_at(int index, Cvar& value) const;

    // Changes of the current row stay here until update.
    int set_value(std::string_view field, const Cvar& value);
    int update();
    int cancel_update();
    ado::EditMode edit_mode() const;
    // These change and update at once.
    int write_column(std::string_view field, const Cvar& value);
    int write_values(const ColumnValues& values);

private:
    Database& database_;
    ado::Recordset rows_;
};

} // namespace database
