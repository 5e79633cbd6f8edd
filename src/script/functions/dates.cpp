// Dates are yyyymmdd and times hhmmss, as everywhere.

#include "core/dates/date.hpp"
#include "core/dates/date_text.hpp"
#include "script/functions/functions.hpp"

namespace script {

namespace {

using namespace core;

constexpr int hours_in_a_day = 24;

Outcome hours_between(Call& call)
{
    const double whole_days = call.count() == 4 ? date_days_between(call.integer(2), call.integer(3)) - 1 : 0;
    return call.answer(whole_days * hours_in_a_day + time_to_hours(call.integer(1)) -
                       time_to_hours(call.integer(0)));
}

Outcome convert_date(Call& call)
{
    if (call.has_form("e"))
        return Outcome::done;
    if (call.has_form("t"))
        return call.answer(date_parse(call.text(0)));
    if (call.has_form("iii"))
        return call.answer(date_make(call.integer(0), call.integer(1), call.integer(2)));
    return call.answer(date_to_text(call[0].date() ? call[0].date()->day : call.integer(0), call.text(1)));
}

Outcome is_valid_date(Call& call)
{
    const int date = date_parse(call.text(0));
    return call.answer(date != 0 && date == date_parse(call.text(0), PartialDate::raw) ? 1 : 0);
}

// A date-time at midnight is a whole number, and still has a date.
Outcome convert_date_time(Call& call)
{
    return call[0].is_text() ? call.answer(datetime_parse(call.text(0)))
                             : call.answer(datetime_to_date(call.number(0)));
}

int date_or_today(const Call& call)
{
    return call.count() == 0 ? date_today_cached() : call.integer(0);
}

Outcome days_between(Call& call)
{
    return call.answer(date_days_between(call.integer(0), call.integer(1), call.integer(2)));
}

Outcome add_to_date(Call& call)
{
    return call.answer(date_add(call.integer(0), call.integer(1), call.integer(2), call.integer(3)));
}

constexpr Function functions[] = {
    {"hoy", "*", [](Call& call) { return call.answer(date_today_cached()); }},
    {"horaactual", "*", [](Call& call) { return call.answer(time_now()); }},
    {"hora", "v|vv", [](Call& call) { return call.answer(time_to_text(call.integer(0), call.text(1))); }},
    {"horas", "nn|iiii", hours_between},
    {"fecha", "e|t|n|d|vt|iii", convert_date},
    {"fechavalida", "t", is_valid_date},
    {"fechahora", "t|n", convert_date_time},
    {"datefecha", "n", [](Call& call) { return call.answer(datetime_to_date(call.number(0))); }},
    {"datehora", "n", [](Call& call) { return call.answer(datetime_to_time(call.number(0))); }},
    {"fecdia", "n|", [](Call& call) { return call.answer(date_or_today(call) % 100); }},
    {"fecmes", "n|", [](Call& call) { return call.answer(date_or_today(call) / 100 % 100); }},
    {"fecano", "n|", [](Call& call) { return call.answer(date_or_today(call) / 10000); }},
    {"fecsemdia", "n", [](Call& call) { return call.answer(date_weekday(call.integer(0))); }},
    {"fecmesdias", "n", [](Call& call) { return call.answer(date_days_in_month(call.integer(0))); }},
    {"fecdianombre", "n", [](Call& call) { return call.answer(weekday_name(call.integer(0))); }},
    {"fecmesnombre", "n", [](Call& call) { return call.answer(month_name(call.integer(0))); }},
    {"fecdias", "nn|nnn", days_between},
    {"fecagrega", "nn|nnn|nnnn", add_to_date},
};

} // namespace

Functions date_functions()
{
    return functions;
}

} // namespace script
