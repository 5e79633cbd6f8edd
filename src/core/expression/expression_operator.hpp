#pragma once

#include "core/expression/expression.hpp"

#include <optional>
#include <string_view>

namespace core {

enum class Operator {
    assign,
    negate, // "!" in front of a value
    either,
    both,
    equal,
    different,
    add_to,
    subtract_from,
    multiply_by,
    divide_by,
    less,
    greater,
    less_or_equal,
    greater_or_equal,
    maximum,
    minimum,
    add,
    subtract,
    multiply,
    modulo,
    divide,
    power,
};

struct OperatorSign {
    std::string_view text;
    Operator code;
    int precedence; // from 1, the loosest; 0 does not stand between two values
};

const OperatorSign* find_operator(std::string_view text);      // that begins a text, which is not empty
const OperatorSign* find_word_operator(std::string_view word); // y, o, max, min in any letter case

// The result of an operator between two values; nothing and a recorded error when it has none.
std::optional<ExpressionValue> apply_operator(Operator code, const ExpressionValue& left,
                                              const ExpressionValue& right);

// Whole as long as it fits.
ExpressionValue whole_number(std::int64_t value);

// Numbers closer than this are equal, and next to 0 they are 0.
constexpr double expression_tolerance = 0.00001;

bool is_true(const ExpressionValue& value); // not 0 or not empty

} // namespace core
