#include "variant/dates.hpp"

#include "core/dates/date.hpp"

#include <chrono>
#include <ctime>
#include <stdexcept>
#include <typeinfo>

namespace vti {

namespace {

constexpr std::int64_t day_seconds = 86400;
constexpr int time_of_plain_date = 3661; // 01:01:01

constexpr std::int64_t days_since_1970(int year, int month, int day)
{
    using namespace std::chrono;
    return sys_days{std::chrono::year{year} / month / day}.time_since_epoch().count();
}

constexpr std::int64_t first_second = days_since_1970(1, 1, 1) * day_seconds;
constexpr std::int64_t end_second = days_since_1970(10000, 1, 1) * day_seconds;

std::int64_t floor_divide(std::int64_t number, std::int64_t divisor)
{
    return number / divisor - (number % divisor < 0 ? 1 : 0);
}

std::tm to_fields(std::int64_t seconds)
{
    std::tm fields{};
    std::time_t time = seconds;
    gmtime_r(&time, &fields); // the seconds are those of the wall already
    return fields;
}

int weekday_of(char letter)
{
    int weekday = idate::weekday_of_letter(letter);
    if (weekday < 0)
        throw std::bad_cast();
    return weekday;
}

} // namespace

icalendar::icalendar()
    : icalendar(from_seconds(platform::now_milliseconds() / 1000))
{
}

icalendar icalendar::from_seconds(std::int64_t seconds)
{
    platform::LocalTime time = platform::local_time(seconds);
    return of(time.year, time.month - 1, time.day, time.hour * 3600 + time.minute * 60 + time.second);
}

icalendar icalendar::of(std::int64_t year, std::int64_t month, std::int64_t day, std::int64_t second_of_day)
{
    year += floor_divide(month, 12);
    month -= floor_divide(month, 12) * 12;
    if (year < -9999 || year > 19999)
        return none();
    std::int64_t days = days_since_1970(static_cast<int>(year), static_cast<int>(month) + 1, 1) + day - 1;
    std::int64_t seconds = days * day_seconds + second_of_day;
    return seconds >= first_second && seconds < end_second ? icalendar(seconds) : none();
}

int icalendar::get(DatePart part) const
{
    if (is_none())
        return 0;
    std::tm fields = to_fields(seconds_);
    switch (part) {
    case DatePart::second:
        return fields.tm_sec;
    case DatePart::minute:
        return fields.tm_min;
    case DatePart::hour:
        return fields.tm_hour;
    case DatePart::day:
        return fields.tm_mday;
    case DatePart::month:
        return fields.tm_mon;
    case DatePart::year:
        return fields.tm_year + 1900;
    case DatePart::weekday:
        return fields.tm_wday;
    case DatePart::day_of_year:
        return fields.tm_yday;
    }
    return 0;
}

void icalendar::set(int value, DatePart part)
{
    if (part < DatePart::weekday)
        add(std::int64_t{value} - get(part), part);
}

void icalendar::add(std::int64_t amount, DatePart part)
{
    if (is_none())
        return;
    std::tm fields = to_fields(seconds_);
    std::int64_t year = fields.tm_year + 1900LL;
    std::int64_t month = fields.tm_mon;
    std::int64_t day = fields.tm_mday;
    std::int64_t second = fields.tm_hour * 3600 + fields.tm_min * 60 + fields.tm_sec;
    switch (part) {
    case DatePart::second:
        second += amount;
        break;
    case DatePart::minute:
        second += amount * 60;
        break;
    case DatePart::hour:
        second += amount * 3600;
        break;
    case DatePart::day:
        day += amount;
        break;
    case DatePart::month:
        month += amount;
        break;
    case DatePart::year:
        year += amount;
        break;
    case DatePart::weekday:
    case DatePart::day_of_year:
        break;
    }
    *this = of(year, month, day, second);
}

void icalendar::reset_time()
{
    if (!is_none())
        seconds_ = floor_divide(seconds_, day_seconds) * day_seconds + time_of_plain_date;
}

int icalendar::weekday() const
{
    return is_none() ? -1 : get(DatePart::weekday);
}

int icalendar::yyyymmdd() const
{
    if (is_none())
        return 0;
    std::tm fields = to_fields(seconds_);
    return (fields.tm_year + 1900) * 10000 + (fields.tm_mon + 1) * 100 + fields.tm_mday;
}

int icalendar::hhmmss() const
{
    if (is_none())
        return 0;
    std::tm fields = to_fields(seconds_);
    return fields.tm_hour * 10000 + fields.tm_min * 100 + fields.tm_sec;
}

int icalendar::compare(const icalendar& other) const
{
    int day = yyyymmdd();
    int other_day = other.yyyymmdd();
    return day == other_day ? 0 : day > other_day ? 1 : 2;
}

int icalendar::compare_exact(const icalendar& other) const
{
    return seconds_ == other.seconds_ ? 0 : seconds_ > other.seconds_ ? 1 : 2;
}

std::string icalendar::format(const char* format) const
{
    char text[256];
    if (is_none())
        return {};
    std::tm fields = to_fields(seconds_);
    return {text, std::strftime(text, sizeof text, format, &fields)};
}

bool icalendar::parse(const std::string& text, const char* format)
{
    std::tm fields{};
    fields.tm_mday = 1;
    bool matches = strptime(text.c_str(), format, &fields) != nullptr;
    *this = matches ? of(fields.tm_year + 1900LL, fields.tm_mon, fields.tm_mday,
                         fields.tm_hour * 3600 + fields.tm_min * 60 + fields.tm_sec)
                    : none();
    return matches;
}

double icalendar::to_ole_date() const
{
    if (is_none())
        return 0;
    std::tm fields = to_fields(seconds_);
    return core::datetime_make(fields.tm_year + 1900, fields.tm_mon + 1, fields.tm_mday, fields.tm_hour,
                               fields.tm_min, fields.tm_sec);
}

icalendar icalendar::from_ole_date(double days)
{
    core::DateTimeParts parts = core::datetime_split(days);
    if (parts.year == 0)
        return none();
    return of(parts.year, parts.month - 1, parts.day, parts.hour * 3600 + parts.minute * 60 + parts.second);
}

idate::idate(int year, int month, int day)
    : icalendar(of(year, month, day, time_of_plain_date))
{
    if (month < 0 || month > 11)
        throw std::out_of_range("el número de mes está fuera de rango. Enero se considera como mes 0");
}

idate idate::from_yyyymmdd(int date)
{
    return date == 0 ? none() : idate(of(date / 10000, date / 100 % 100 - 1, date % 100, time_of_plain_date));
}

int idate::weekday_of_letter(char letter)
{
    constexpr std::string_view letters = "DLMXJVSdlmxjvs";
    std::size_t position = letters.find(letter);
    return position == std::string_view::npos ? -1 : static_cast<int>(position % 7);
}

idate idate::next_weekday(char letter, idate date)
{
    date.add_days((weekday_of(letter) - date.weekday() + 7) % 7);
    return date;
}

idate idate::previous_weekday(char letter, idate date)
{
    date.add_days(-((date.weekday() - weekday_of(letter) + 7) % 7));
    return date;
}

idate idate::first_weekday_of_month(char letter, idate date)
{
    return next_weekday(letter, first_day_of_month(date));
}

idate idate::last_weekday_of_month(char letter, idate date)
{
    return previous_weekday(letter, last_day_of_month(date));
}

idate idate::first_weekday_of_year(char letter, int year)
{
    return first_weekday_of_month(letter, idate(year, 0, 1));
}

idate idate::last_weekday_of_year(char letter, int year)
{
    return last_weekday_of_month(letter, idate(year, 11, 31));
}

idate idate::first_day_of_month(idate date)
{
    date.set(1, DatePart::day);
    return date;
}

idate idate::last_day_of_month(idate date)
{
    return idate(of(date.get(DatePart::year), date.get(DatePart::month) + 1, 0, time_of_plain_date));
}

itime::itime(int hour, int minute, int second)
    : icalendar(of(1900, 0, 1, hour * 3600LL + minute * 60LL + second))
{
}

int itime::seconds() const
{
    return core::time_to_seconds(hhmmss());
}

} // namespace vti
