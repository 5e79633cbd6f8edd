#pragma once

#include "ado/catalogue.hpp"

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace ado {

enum class Use { reading, editing };
enum class EditMode { none = 0, in_progress = 1 };

// The rows of a query, read whole when it opens, so that moving, counting and finding work
// alike on every engine. Rows opened for editing are written back by key: by "ide" when it is
// selected, else by a key that the recordset selects for itself from a single table.
class Recordset {
public:
    Recordset();
    ~Recordset();
    Recordset(Recordset&&) noexcept;
    Recordset& operator=(Recordset&&) noexcept;

    void open(Connection& connection, std::string_view sql, std::span<const Cvar> values = {},
              Use use = Use::reading);
    // The rows of read_catalogue. Restrictions are in their customary order (catalogue, owner,
    // table, kind; for indexes the table is the fifth); only the table restricts.
    void open_schema(Connection& connection, Schema schema, std::span<const std::string> restrictions = {});
    void open_file(const std::string& path); // rows saved as XML; changes stay in memory
    void close();                            // forgets what was not updated
    bool is_open() const;

    int record_count() const;
    bool eof() const;
    bool bof() const;
    // Moving away from a changed row updates it.
    void move_first();
    void move_last();
    void move_next();
    void move_previous();
    void move(int rows);  // from the current one
    int position() const; // from 1, 0 beside the rows; also serves as a bookmark
    void set_position(int position);
    bool find(std::string_view criteria); // from the first row: "cod='A'"; at the end when none matches

    const std::vector<Field>& fields() const;
    int field_index(std::string_view name) const; // in any letter case
    const Cvar& value(int field) const;           // of the current row, valid until it is left
    std::vector<std::vector<Cvar>> take_rows();   // all from the current row on, which leaves it at the end

    void set_value(int field, const Cvar& value); // kept until update
    void update();
    void cancel_update();
    EditMode edit_mode() const;

private:
    struct State;
    State& opened() const;
    std::unique_ptr<State> state_;
};

} // namespace ado
