#pragma once

#include <cstdint>
#include <limits>
#include <string>
#include <string_view>

namespace vti {

// The codes that `get`, `set` and `add` take; the last two are only read.
enum class DatePart {
    second = 1,
    minute = 2,
    hour = 3,
    day = 4,
    month = 5, // from 0
    year = 6,
    weekday = 7,     // from 0, Sunday
    day_of_year = 8, // from 0
};

// A date and time as a clock on the wall shows it, from the year 1 to 9999, without a time zone.
// It may hold none at all: then its numbers are 0, its texts empty and changes do nothing.
class icalendar {
public:
    icalendar(); // now
    static icalendar none() { return icalendar(no_time); }
    static icalendar epoch() { return icalendar(0); }
    static icalendar from_seconds(std::int64_t seconds); // of the system's clock, since 1970 in UTC

    bool is_none() const { return seconds_ == no_time; }

    // What goes beyond its range rolls on: day 32 is in the next month.
    int get(DatePart part) const;
    void set(int value, DatePart part);
    void add(std::int64_t amount, DatePart part);
    void add_days(int days) { add(days, DatePart::day); }
    void next_day() { add_days(1); }
    void reset_time(); // to 01:01:01, the time of day of every plain date

    int weekday() const; // 0 is Sunday, -1 without a date
    int yyyymmdd() const;
    int hhmmss() const;

    // 0: the same, 1: this one is later, 2: it is earlier. No date is earlier than any.
    int compare(const icalendar& other) const; // by day
    int compare_exact(const icalendar& other) const;
    bool is_before(const icalendar& other) const { return yyyymmdd() < other.yyyymmdd(); }

    std::string format(const char* format) const; // as strftime does
    // Reads what `format` writes; parts that the format lacks are those of 1 January 1900 at
    // midnight. Another text leaves no date.
    bool parse(const std::string& text, const char* format);

    // Days since 30 December 1899, as databases keep them; 0 is no date.
    double to_ole_date() const;
    static icalendar from_ole_date(double days);

protected:
    explicit icalendar(std::int64_t seconds)
        : seconds_(seconds)
    {
    }
    // Takes parts beyond their range; the month counts from 0.
    static icalendar of(std::int64_t year, std::int64_t month, std::int64_t day, std::int64_t second_of_day);

private:
    static constexpr std::int64_t no_time = std::numeric_limits<std::int64_t>::min();

    std::int64_t seconds_; // since 1970, by the clock on the wall
};

// A day. The letters of its weekdays are D L M X J V S in either case; others throw std::bad_cast.
class idate : public icalendar {
public:
    idate() = default; // today
    explicit idate(const icalendar& other)
        : icalendar(other)
    {
    }
    idate(int year, int month, int day); // the month counts from 0, beyond 11 it throws
    static idate none() { return idate(icalendar::none()); }

    static idate from_yyyymmdd(int date); // 0 is no date
    void set_yyyymmdd(int date) { *this = from_yyyymmdd(date); }

    static int weekday_of_letter(char letter); // -1 for any other character
    static idate next_weekday(char letter, idate date);
    static idate previous_weekday(char letter, idate date);
    static idate first_weekday_of_month(char letter, idate date);
    static idate last_weekday_of_month(char letter, idate date);
    static idate first_weekday_of_year(char letter, int year);
    static idate last_weekday_of_year(char letter, int year);
    static idate first_day_of_month(idate date);
    static idate last_day_of_month(idate date);
};

// A time of day.
class itime : public icalendar {
public:
    itime() = default; // now
    explicit itime(const icalendar& other)
        : icalendar(other)
    {
    }
    itime(int hour, int minute, int second);
    static itime none() { return itime(icalendar::none()); }
    static itime from_seconds(int seconds) { return itime(0, 0, seconds); } // since midnight
    static itime from_hhmmss(int time) { return itime(time / 10000, time / 100 % 100, time % 100); }
    void set_hhmmss(int time) { *this = from_hhmmss(time); }
    int seconds() const; // since midnight
};

} // namespace vti
