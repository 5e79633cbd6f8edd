#pragma once

#include "core/value_table.hpp"
#include "script/value.hpp"

namespace script {

// The way back of `Value::to_variable`. Dates and times are the numbers that they are kept as.
enum class EmptyText { stays, becomes_null };
Value value_of(const core::Cvar& variable, EmptyText empty_text = EmptyText::stays);

// An array of arrays gives rows, all as long as the first; one of plain values, a column. Anything else is
// an empty table.
core::Cvartab table_of(const Value& array);

} // namespace script
