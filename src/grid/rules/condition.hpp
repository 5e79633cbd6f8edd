#pragma once

#include "grid/rules/text_kind.hpp"

namespace grid {

// As the user reads them: "=", "<>", ">=", "<=", ">", "<", "Rango", "Vacío", "Tiene datos", "Contiene".
std::vector<std::string> filter_operator_names();

// What a filter asks of a cell. Letter case never counts; an unknown operator matches nothing.
class Condition {
public:
    // "=" takes patterns and several values, "a*|b"; "Rango" two values with a blank between them.
    enum class Items { as_typed, also_trimmed };
    Condition(std::string_view operator_name, std::string_view value, Items items = Items::as_typed);

    bool matches(std::string_view text, TextKind comparison) const; // as the column of the cell compares

private:
    enum class Operator {
        equal,
        unequal,
        at_least,
        at_most,
        above,
        below,
        range,
        empty,
        filled,
        contains,
        none
    };

    // A value as every kind reads it.
    struct Operand {
        explicit Operand(std::string_view value);
        std::string text;
        bool is_pattern;
        double number;
        double date;
        double hours;
        bool is_day; // without an hour it means all of the day
        double moment;
    };

    template <typename Compare, typename Equals>
    bool holds(Compare compare, Equals equals) const;
    bool matches_text(std::string_view text) const;
    bool matches_magnitude(double cell, double Operand::*magnitude) const;
    bool matches_moment(std::string_view text) const;

    Operator operator_;
    std::vector<Operand> operands_;
};

} // namespace grid
