#pragma once

#include "grid/rules/text_kind.hpp"

#include <memory>
#include <optional>
#include <span>
#include <unordered_set>

namespace grid {

// As the user reads them: "=", "<>", ">=", "<=", ">", "<", "Rango", "Vacío", "Tiene datos", "Contiene".
std::vector<std::string> filter_operator_names();

// What a filter asks of a cell. Letter case never counts; an unknown operator matches nothing.
class Condition {
public:
    // "=" takes patterns and several values, "a*|b", and "<>" hides what "=" shows. "Rango" takes two values
    // with a blank between them, or goes from the first of several to the last.
    Condition(std::string_view operator_name, std::string_view value);
    // The same three operators on values as they are written.
    explicit Condition(std::span<const std::string> texts, std::string_view operator_name = "=");

    // What stands in the column as it is written, such as "10*20", means itself there and is no pattern. That
    // is settled once: it does not become one when its rows are corrected.
    void settle(std::span<const std::optional<std::string>> column);
    bool matches(std::string_view text, TextKind comparison) const; // as the column of the cell compares

private:
    enum class Operator {
        equal,
        unequal, // kept as the opposite of `equal`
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
        double number;
        double date;
        double hours;
        bool is_day; // without an hour it means all of the day
        double moment;
    };

    explicit Condition(std::string_view operator_name);
    void add_value(std::string_view value);
    void take_literally(const std::unordered_set<std::string>& upper_texts);
    bool is_met(std::string_view text, TextKind comparison) const;
    template <typename Compare>
    bool holds(Compare compare) const;
    bool fits_a_pattern(std::string_view text) const;
    bool matches_text(std::string_view text) const;
    bool matches_magnitude(double cell, double Operand::*magnitude) const;
    bool matches_moment(std::string_view text) const;

    Operator operator_;
    bool is_opposite_;
    std::vector<Operand> operands_;
    // Of "=" and "Contiene": thousands of texts may be chosen, and few patterns are typed.
    std::unordered_set<std::string> lower_texts_;
    std::vector<std::string> upper_patterns_;
    bool is_settled_ = false;
};

// A filter as the user has set it, with what it has come to mean.
struct FilterSetting {
    std::string operator_name = {};
    std::string value = {};
    std::shared_ptr<Condition> condition = std::make_shared<Condition>(operator_name, value);

    bool reads_like(const FilterSetting& other) const
    {
        return operator_name == other.operator_name && value == other.value;
    }
};

} // namespace grid
