#include "core/value_table.hpp"

namespace core {

void Cvartab::clear(int columns)
{
    cells_.clear();
    columns_ = columns;
}

const Cvar& Cvartab::cell(int row, int column) const
{
    static const Cvar outside;
    std::size_t index = static_cast<std::size_t>(row) * columns_ + column;
    return row >= 0 && column >= 0 && index < cells_.size() ? cells_[index] : outside;
}

} // namespace core
