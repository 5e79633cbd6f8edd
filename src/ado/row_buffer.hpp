#pragma once

#include "ado/field.hpp"

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace ado {

class RowBuffer;

// Takes some rows of a result at a time, while the next are still to be read.
using RowReceiver = std::function<void(const RowBuffer& rows)>;

// The rows of a result, read whole and kept small: a third of what as many values would take,
// most of them never looked at.
class RowBuffer {
public:
    std::vector<Field> fields;

    std::size_t size() const { return fields.empty() ? 0 : cells_.size() / fields.size(); }

    // Rows are filled cell by cell, one row after the other.
    void add_null() { cells_.push_back({}); }
    void add_integer(Cvar::Type type, int value) { cells_.push_back({.type = type, .integer = value}); }
    void add_integer(std::int64_t value, DataType type); // a real number when it is too large
    void add_real(Cvar::Type type, double value) { cells_.push_back({.type = type, .real = value}); }
    void add_text(Cvar::Type type, std::string_view text);
    void add(const Cvar& value);

    // Leaves the buffer empty when there is a receiver and there are so many rows.
    void hand_to(const RowReceiver& receiver, std::size_t least);
    static constexpr std::size_t batch = 1000;

    Cvar value(std::size_t row, std::size_t column) const;
    void set_value(std::size_t row, std::size_t column, const Cvar& value);

private:
    struct Cell {
        Cvar::Type type = Cvar::Type::empty;
        std::uint32_t length = 0; // of a text
        union {
            int integer = 0;
            double real;
            std::size_t begin; // of a text, among the others
        };
    };

    std::vector<Cell> cells_;
    std::string texts_;
};

} // namespace ado
