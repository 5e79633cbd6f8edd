#pragma once

#include "core/variable.hpp"
#include "database/engine.hpp"

#include <string>
#include <string_view>
#include <vector>

namespace database {

using core::Cvar;

// What is stored for a value: Oracle, MySQL and MariaDB get an empty text as no value, and so
// does SQLite unless the value comes with its whole row.
enum class Written { column, row };
const Cvar& stored_value(const Cvar& value, EngineType engine, Written written);

struct ColumnValue {
    std::string column;
    Cvar value;
};

// The values to write into one row, in the order in which they were set.
class ColumnValues {
public:
    ColumnValues() = default;
    ColumnValues(std::initializer_list<ColumnValue> items)
        : items_(items)
    {
    }

    // Replaces the value of a column, whose name counts in any letter case, or adds it.
    void set(std::string_view column, Cvar value);
    const Cvar* find(std::string_view column) const;

    bool empty() const { return items_.empty(); }
    auto begin() const { return items_.begin(); }
    auto end() const { return items_.end(); }

    std::string column_list() const; // "cod,res"

private:
    std::vector<ColumnValue> items_;
};

} // namespace database
