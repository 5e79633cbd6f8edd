/*
 * Gives formulas their functions on dates and times, as a table that is searched by name and count
 * of values. The entries are thin lambdas: their parameter types decide how the arguments are
 * taken off the stack, and what they return is pushed back. A function with optional arguments
 * therefore has an entry for each count.
 */
#include "core/dates/date_text.hpp"
#include "core/expression/expression_function.hpp"

namespace core {

namespace {

// 0 keeps missing parts, 1 takes the first, and every other number, negative ones included, the
// last.
MissingParts missing_parts(int complete)
{
    return complete == 0 ? MissingParts::keep : complete == 1 ? MissingParts::first : MissingParts::last;
}

// A date is a whole number with the digits of year, month and day in this order. From 20240315,
// dia gets 20240315 % 100 = 15, mes gets 202403 % 100 = 3, año gets 2024 % 100 = 24 and añol the
// full 2024.
constexpr ExpressionFunction functions[] = {
    function("dateactual", [] { return datetime_now(); }),
    function("fecactual", [] { return date_today_cached(); }),
    function("horactual", [] { return time_now(); }),
    function("hora", [] { return time_to_text(time_now()); }),
    function("fecha", [](int day, int month, int year) { return date_make(day, month, year); }),
    function("fecha", [](int day, int month, int year,
                         int complete) { return date_make(day, month, year, missing_parts(complete)); }),
    function("fecmas", [](int date, int days) { return date_add(date, days); }),
    function("fecmas", [](int date, int days, int months) { return date_add(date, days, months); }),
    function("fecmas",
             [](int date, int days, int months, int years) { return date_add(date, days, months, years); }),
    function("dia", [](int date) { return date % 100; }),
    function("mes", [](int date) { return date / 100 % 100; }),
    function("año", [](int date) { return date / 10'000 % 100; }),
    function("añol", [](int date) { return date / 10'000; }),
    function("dial", [](int date) { return weekday_name(date); }),
    function("mesl", [](int date) { return month_name(date); }),
    function("fec2str", [](int date) { return date_to_text(date); }),
    function("fec2str", [](int date, const std::string& pattern) { return date_to_text(date, pattern); }),
    function("fec2sql",
             [](int date) { return datetime_to_text(DateTimeForm::access_sql, date_to_datetime(date)); }),
    function("str2fec", [](const std::string& text) { return date_parse(text); }),
    function("date2cad", [](double datetime) { return datetime_format("d/m/a h:i0:s0", datetime); }),
    function("date2cad",
             [](double datetime, const std::string& pattern) { return datetime_format(pattern, datetime); }),
    function("hor2str", [](int time) { return time_to_text(time); }),
    function("hor2str", [](int time, const std::string& pattern) { return time_to_text(time, pattern); }),
};

} // namespace

std::span<const ExpressionFunction> date_functions()
{
    return functions;
}

} // namespace core
