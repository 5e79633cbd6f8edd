#pragma once

#include "core/list.hpp"
#include "core/variable.hpp"

#include <string>

namespace core {

// The named values of one row, in their order.
struct NamedValue {
    std::string name;
    Cvar value;
};
using Cfieldlist = Clis<NamedValue>;

// A table of values, filled row after row.
class Cvartab {
public:
    explicit Cvartab(int columns = 0)
        : columns_(columns)
    {
    }

    void clear(int columns = 0);
    void add(Cvar value) { cells_.push_back(std::move(value)); }

    int rows() const { return columns_ == 0 ? 0 : cells_.count() / columns_; }
    int columns() const { return columns_; }

    // Columns count on into the next row; outside the table there is an empty value.
    const Cvar& cell(int row, int column) const;

private:
    int columns_;
    Clis<Cvar> cells_;
};

} // namespace core
