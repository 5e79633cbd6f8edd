#include "core/dates/date.hpp"

#include "core/dates/kept_date.hpp"

#include <chrono>
#include <cmath>

namespace core {

namespace {

using namespace std::chrono;

constexpr sys_days datetime_origin = year{1899} / December / 30;
constexpr int seconds_of_day = 86'400;

// The calendar repeats after 10,000 years.
constexpr int years_of_calendar = 10'000;
constexpr int months_of_calendar = 120'000;
constexpr int days_of_calendar = 3'652'425;

struct Date {
    int year, month, day;

    explicit Date(int date)
        : year(date / 10'000)
        , month(date / 100 % 100)
        , day(date % 100)
    {
    }
    explicit Date(year_month_day date)
        : year(static_cast<int>(date.year()))
        , month(static_cast<unsigned>(date.month()))
        , day(static_cast<unsigned>(date.day()))
    {
    }
};

int floor_modulo(std::int64_t number, int modulus)
{
    int rest = static_cast<int>(number % modulus);
    return rest < 0 ? rest + modulus : rest;
}

int join(int year, int month, int day)
{
    return floor_modulo(year, years_of_calendar) * 10'000 + month * 100 + day;
}

// Of parts within their limits; missing ones count as the first.
sys_days day_of(int year, int month, int day)
{
    return sys_days{std::chrono::year{year} / std::max(month, 1) / std::max(day, 1)};
}

sys_days day_of(Date date)
{
    return day_of(date.year, date.month, date.day);
}

// The day that lies so many days after the first of a month.
int date_after(int year, int month, std::int64_t days)
{
    Date date{year_month_day{day_of(year, month, 1) + std::chrono::days{days % days_of_calendar}}};
    return join(date.year, date.month, date.day);
}

platform::LocalTime local_now()
{
    return platform::local_time(platform::now_milliseconds() / 1000);
}

thread_local int process_date = 0;
thread_local int process_date_keepers = 0;

} // namespace

int date_make(int day, int month, int year, MissingParts missing)
{
    if (day == 0 && month == 0 && year == 0)
        return 0;
    std::int64_t months = 0; // beyond the year
    if (month != 0) {
        months = std::int64_t{month} - 1;
        month = floor_modulo(months, 12) + 1;
        months -= month - 1;
    }
    int century = year < 50 ? 2000 : year < 100 ? 1900 : 0;
    year = floor_modulo(std::int64_t{year} + century + months / 12, years_of_calendar);

    int date = month == 0 || day == 0 ? join(year, month, 0) : date_after(year, month, std::int64_t{day} - 1);
    if (missing == MissingParts::keep)
        return date;
    if (year = date / 10'000; year < 1000 || year > 3000)
        return date_make(date % 100, date / 100 % 100, date_today_cached() / 10'000, missing);
    return date_complete(date, missing);
}

int date_complete(int date, MissingParts missing)
{
    auto [year, month, day] = Date{date};
    if (year == 0 || missing == MissingParts::keep)
        return year == 0 ? 0 : date;
    bool last = missing == MissingParts::last;
    if (month == 0)
        month = last ? 12 : 1;
    if (day == 0)
        day = last ? days_in_month(month, year) : 1;
    return date_make(day, month, year);
}

int date_add(int date, int days, int months, int years)
{
    if (date == 0)
        return 0;
    auto [year, month, day] = Date{date};
    bool is_month_end = day != 0 && day == days_in_month(month, year);
    int new_month = month + months % months_of_calendar;
    if (months != 0 && new_month == 0) {
        new_month = 12;
        --years;
    }
    int month_date = date_make(0, new_month, year + years % years_of_calendar);
    if (days == 0 && is_month_end)
        return month_date + date_days_in_month(month_date);
    if (new_month == 0 || (day == 0 && days == 0))
        return month_date;
    return date_after(month_date / 10'000, month_date / 100 % 100, std::int64_t{day} + days - 1);
}

int date_days_between(int from, int to, int period)
{
    from = date_complete(from, MissingParts::first);
    to = date_complete(to, MissingParts::last);
    if (from == 0 || to == 0)
        return 0;
    if (period != 0) {
        int month = period / 100 * 100;
        from = std::max(from, date_complete(month, MissingParts::first));
        to = std::min(to, date_complete(month, MissingParts::last));
        if (from > to)
            return 0;
    }
    return static_cast<int>((day_of(Date{to}) - day_of(Date{from})).count()) + 1;
}

int date_weekday(int date)
{
    return weekday{date == 0 ? datetime_origin : day_of(Date{date})}.iso_encoding() - 1;
}

int date_day_of_year(int date)
{
    Date parts{date};
    if (parts.month < 1 || parts.month > 12)
        return 0;
    return static_cast<int>((day_of(parts) - day_of(parts.year, 1, 1)).count()) + 1;
}

int days_in_month(int month, int year)
{
    if (month < 1 || month > 12)
        return 0;
    year_month_day_last last =
        std::chrono::year{floor_modulo(year, years_of_calendar)} / month / std::chrono::last;
    return static_cast<int>(static_cast<unsigned>(last.day()));
}

int date_days_in_month(int date)
{
    return days_in_month(date / 100 % 100, date / 10'000);
}

int date_today_cached()
{
    if (process_date == 0)
        process_date_renew();
    return process_date;
}

void process_date_renew()
{
    if (process_date == 0 || process_date_keepers == 0)
        process_date = date_current();
}

KeptDate::KeptDate()
{
    ++process_date_keepers;
}

KeptDate::~KeptDate()
{
    --process_date_keepers;
}

int date_current()
{
    platform::LocalTime now = local_now();
    return join(now.year, now.month, now.day);
}

int time_now()
{
    platform::LocalTime now = local_now();
    return time_make(now.hour, now.minute, now.second);
}

double datetime_now()
{
    return datetime_from_tm(local_now());
}

double datetime_now_utc()
{
    auto seconds = floor<std::chrono::seconds>(system_clock::now()) - datetime_origin;
    return static_cast<double>(seconds.count()) / seconds_of_day;
}

int time_make(int hours, int minutes, int seconds)
{
    return seconds_to_time(floor_modulo(floor_modulo(hours, 24) * 3600 + floor_modulo(minutes, 1440) * 60 +
                                            seconds % seconds_of_day,
                                        seconds_of_day));
}

int time_to_seconds(int time)
{
    return time / 10'000 * 3600 + time / 100 % 100 * 60 + time % 100;
}

int seconds_to_time(int seconds)
{
    return seconds / 3600 * 10'000 + seconds / 60 % 60 * 100 + seconds % 60;
}

double time_to_hours(int time)
{
    return time_to_seconds(time) / 3600.0;
}

int hours_to_time(double hours)
{
    return seconds_to_time(static_cast<int>(std::lround(hours * 3600)));
}

double datetime_make(int year, int month, int day, int hour, int minute, int second)
{
    double time = (hour * 3600 + minute * 60 + second) / static_cast<double>(seconds_of_day);
    if (year == 0 && month == 0 && day == 0)
        return time;
    if (year < 200)
        year += 1900;
    auto days = static_cast<double>((day_of(year, month, day) - datetime_origin).count());
    return days < 0 ? days - time : days + time;
}

double datetime_from_tm(const platform::LocalTime& time)
{
    return datetime_make(time.year, time.month, time.day, time.hour, time.minute, time.second);
}

DateTimeParts datetime_split(double datetime)
{
    constexpr double first = -657'434, after_last = 2'958'466, half_second = 0.5 / seconds_of_day;
    double value = datetime + std::copysign(half_second, datetime);
    if (!(std::abs(datetime) >= 0.00001) || value <= first - 1 || value >= after_last)
        return {};
    int days = static_cast<int>(value);
    int seconds = static_cast<int>(std::abs(value - days) * seconds_of_day);
    sys_days day = datetime_origin + std::chrono::days{days};
    Date date{year_month_day{day}};
    return {date.year,
            date.month,
            date.day,
            static_cast<int>(weekday{day}.c_encoding()) + 1,
            static_cast<int>((day - day_of(date.year, 1, 1)).count()) + 1,
            seconds / 3600,
            seconds / 60 % 60,
            seconds % 60};
}

double date_to_datetime(int date)
{
    return datetime_join(date, 0);
}

double time_to_datetime(int time)
{
    return datetime_join(0, time);
}

double datetime_join(int date, int time)
{
    Date parts{date};
    return datetime_make(parts.year, parts.month, parts.day, time / 10'000, time / 100 % 100, time % 100);
}

int datetime_to_date(double datetime, Noon noon)
{
    DateTimeParts parts = datetime_split(datetime);
    int date = join(parts.year, parts.month, parts.day);
    return noon == Noon::next_day && parts.hour >= 12 ? date_add(date, 1) : date;
}

int datetime_to_time(double datetime)
{
    DateTimeParts parts = datetime_split(datetime);
    return time_make(parts.hour, parts.minute, parts.second);
}

} // namespace core
