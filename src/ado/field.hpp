#pragma once

#include "ado/names.hpp"
#include "core/variable.hpp"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ado {

using core::Cvar;

// The data types that messages print and the schema comparison reads.
enum class DataType {
    empty = 0, // an expression that has not shown a value yet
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

// A column of a result.
struct Field {
    std::string name;
    DataType type = DataType::empty;
    int scale = 0;
    int size = 0; // characters or bytes as declared
    bool is_long = false;
    std::string base_table; // empty for an expression
    std::string base_column;
};

// The type, scale, size and length kind of a column declared as "VARCHAR(40)" or "DECIMAL(28,8)".
// Every engine's names are understood; an unknown one gives the type empty.
Field declared_field(std::string_view declaration);

// The value as a column of this type holds it, so that the same text or number is stored alike on
// every engine. Throws an Error when it cannot be one: letters for a number, say.
Cvar value_for(const Field& field, const Cvar& value);

// Days since 30 December 1899 as "2024-05-31 18:30:00"; the empty text for no date.
std::string timestamp_text(double days);

// "2024-05-31", "2024-05-31 18:30" or "2024-05-31T18:30:00.000" as days since 30 December 1899.
std::optional<double> read_timestamp(std::string_view text);

} // namespace ado
