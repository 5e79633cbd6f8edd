#include "script/conversions.hpp"

#include <span>

namespace script {

using core::Cvar;

namespace {

std::span<const Value> cells_of(const Value& row)
{
    return row.array() ? std::span{*row.array()} : std::span{&row, 1};
}

} // namespace

Value value_of(const Cvar& variable, EmptyText empty_text)
{
    switch (variable.type()) {
    case Cvar::Type::empty:
        return {};
    case Cvar::Type::boolean:
        return variable.to_bool();
    case Cvar::Type::single:
    case Cvar::Type::real:
    case Cvar::Type::date_time:
        return variable.to_double();
    case Cvar::Type::text:
    case Cvar::Type::bytes:
        if (variable.text().empty() && empty_text == EmptyText::becomes_null)
            return nullptr;
        return variable.text();
    default:
        return variable.to_int();
    }
}

core::Cvartab table_of(const Value& array)
{
    const Value::Array* rows = array.array();
    if (!rows || rows->empty())
        return core::Cvartab{};
    const std::size_t columns = cells_of(rows->front()).size();
    core::Cvartab table{static_cast<int>(columns)};
    for (const Value& row : *rows) {
        const std::span<const Value> cells = cells_of(row);
        for (std::size_t column = 0; column < columns; ++column)
            table.add(column < cells.size() ? cells[column].to_variable() : Cvar{});
    }
    return table;
}

} // namespace script
