#pragma once

#include "ado/connection.hpp"

#include <optional>

namespace ado {

// The data types that messages print and the schema comparison reads.
enum class DataType {
    empty = 0,
    small_integer = 2,
    integer = 3,
    single = 4,
    real = 5,
    currency = 6,
    date = 7,
    boolean = 11,
    decimal = 14,
    tiny_integer = 16,
    big_integer = 20,
    binary = 128,
    character = 129,
    wide_character = 130,
    numeric = 131,
    database_date = 133,
    database_time = 134,
    timestamp = 135,
    variable_numeric = 139,
    variable_character = 200,
    long_character = 201,
    variable_wide_character = 202,
    long_wide_character = 203,
    variable_binary = 204,
    long_binary = 205,
};

enum class CursorType { forward_only = 0, keyset = 1, dynamic = 2, static_rows = 3 };
enum class LockType { read_only = 1, pessimistic = 2, optimistic = 3, batch_optimistic = 4 };
enum class EditMode { none = 0, in_progress = 1 };
enum class Schema { columns = 4, indexes = 12, tables = 20 };

struct Field {
    std::string name;
    DataType type = DataType::empty;
    int scale = 0;
    int size = 0; // characters or bytes as declared
    bool is_long = false;
    std::string base_table; // empty for an expression
};

// The rows of a query, read whole when it opens, so that moving, counting and finding work
// alike on every engine. Rows opened for editing are written back by key.
class Recordset {
public:
    Recordset();
    ~Recordset();
    Recordset(Recordset&&) noexcept;
    Recordset& operator=(Recordset&&) noexcept;

    void open(Connection& connection, std::string_view sql, std::span<const Cvar> values = {},
              CursorType cursor = CursorType::forward_only, LockType lock = LockType::read_only);
    // Rows with the columns that the catalogue of every engine is asked for: TABLE_NAME,
    // COLUMN_NAME, DATA_TYPE, CHARACTER_MAXIMUM_LENGTH, NUMERIC_SCALE, INDEX_NAME, UNIQUE ...
    // Restrictions in their order: catalogue, owner, table ...; empty ones restrict nothing.
    void open_schema(Connection& connection, Schema schema, std::span<const std::string> restrictions = {});
    void open_file(const std::string& path); // rows saved as XML
    void close();
    bool is_open() const;

    int record_count() const;
    bool eof() const;
    bool bof() const;
    void move_first();
    void move_last();
    void move_next();
    void move_previous();
    void move(int rows);  // from the current one
    int position() const; // from 1; also serves as a bookmark
    void set_position(int position);
    bool find(std::string_view criteria); // from the first row: "cod='A'"; at the end when none matches

    const std::vector<Field>& fields() const;
    int field_index(std::string_view name) const; // in any letter case
    const Cvar& value(int field) const;           // of the current row
    std::vector<std::vector<Cvar>> take_rows();   // all from the current row on, which leaves it at the end

    void set_value(int field, Cvar value); // kept until update
    void update();
    void cancel_update();
    EditMode edit_mode() const;

private:
    struct State;
    std::unique_ptr<State> state_;
};

} // namespace ado
