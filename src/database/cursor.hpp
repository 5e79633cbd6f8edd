#pragma once

#include "ado/recordset.hpp"
#include "database/records/column_values.hpp"
#include "database/records/table_record.hpp"
#include "database/statement.hpp"

#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace database {

class Database;
enum class Interruption; // database/waiting.hpp

// Whether a query is the path of an ".xml" file with saved rows.
bool names_rows_file(std::string_view text);

// Walks the rows of a query and, opened for editing, writes them back. Operations answer 0, or
// -1 with the reason in the last-error record; on a closed cursor they do nothing and answer 0.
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

    // A statement, a table's name alone, or a file with saved rows.
    using Use = ado::Use;
    int open_cursor(const Statement& statement, Use use = Use::reading);
    // The same for a user who waits, and who may cancel a select, an insert, an update or a delete.
    int open_cursor(const Statement& statement, Interruption how, Use use = Use::reading);
    // What the database knows of its tables, columns or indexes; empty restrictions restrict nothing.
    int open_schema(ado::Schema schema, std::vector<std::string> restrictions = {});
    void close() { rows_.close(); } // forgets what was not updated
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

    // Of the current row, valid until the cursor moves; empty, with the error recorded, when
    // there is none. Callers that must tell the two apart use read_value.
    const Cvar& value(std::string_view field) const;
    const Cvar& value_at(int index) const;
    int read_value(std::string_view field, Cvar& value) const;
    int read_value_at(int index, Cvar& value) const;
    std::vector<std::vector<Cvar>> take_rows(); // all from the current one on

    // Changes of the current row wait for update.
    int set_value(std::string_view field, const Cvar& value);
    [[nodiscard]] int update();
    int cancel_update();
    ado::EditMode edit_mode() const;
    // These write at once.
    [[nodiscard]] int write_column(std::string_view field, const Cvar& value);
    [[nodiscard]] int write_values(const ColumnValues& values);

private:
    template <typename Action>
    int attempt(Action action, std::string_view subject = {}) const;
    Statement as_sent(Statement statement) const;
    const ado::Field* field_at(int index) const;
    int put(std::string_view field, const Cvar& value);
    int write_error(const ado::Field& field, std::string_view detail = {}) const;
    void explain_long_text() const;

    Database& database_;
    std::shared_ptr<ado::Connection> connection_; // lives as long as rows may be written to it
    ado::Recordset rows_;
};

} // namespace database
