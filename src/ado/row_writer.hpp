#pragma once

#include "ado/connection.hpp"
#include "ado/select_shape.hpp"

#include <map>

namespace ado {

// Reads the rows of a query together with what identifies them and writes changed ones back.
// A row is found by its "ide" when that is selected, else by a key that is added to the query,
// never by its old values: two rows may have the same.
class RowWriter {
public:
    RowWriter(Connection& connection, std::string_view sql, std::span<const Cvar> values, RowBuffer& rows);

    // The added key columns stand at the end of each row.
    std::size_t added_columns() const { return added_; }

    // The changed fields are of one table.
    void write(const RowBuffer& rows, std::size_t row, const std::map<int, Cvar>& changes);

private:
    void read(std::string_view sql, std::span<const Cvar> values, RowBuffer& rows);
    bool selects_ide() const;
    std::vector<std::string> key_names() const;
    std::vector<std::size_t> key_of(const SelectShape::Table& table) const;
    std::string quoted(std::string_view name) const;

    Connection& connection_;
    SelectShape shape_;
    std::vector<Field> fields_;
    std::size_t added_ = 0;
};

} // namespace ado
