#pragma once

#include "core/dates/date.hpp"

#include <string>
#include <string_view>

// Dates and times as people write and read them; core/dates/date.hpp tells how they are kept.
namespace core {

std::string weekday_name(int weekday_or_date); // 0 is Monday
std::string month_name(int month_or_date);

// How a partial text is read: completed from today (15/3 is this year's 15 March), as a month
// and a year (3/23), or as it stands, unchecked.
enum class PartialDate { complete, month_and_year, raw };

// Reads 15/3/2023, 15-3, 150323, 5/2023, 2023, "hoy"; 0 for no date.
int date_parse(std::string_view text, PartialDate partial = PartialDate::complete);
int time_parse(std::string_view text); // 9:30, 0930, 9
double datetime_parse(std::string_view text);

// Exactly dd/mm/yy or dd/mm/yyyy, with one of "/-. " between the numbers.
bool date_text_is_valid(std::string_view text);

// The patterns in which this installation shows dates and times; empty ones are the defaults below.
struct DisplayPatterns {
    std::string date; // dd/mm/aaaa
    std::string time; // h:mmxx
};
void set_display_patterns(DisplayPatterns patterns);
bool is_month_first(); // as people here write dates

// Letters d, m and a repeated: "dd/mm/aaaa", "dddd d 'de' mmmm". Parts that the date lacks leave
// out the text that follows them: 20230500 is 05/2023.
std::string date_to_text(int date, std::string_view pattern = {});

// Letters h, m and s repeated; x is ":ss", left out when there are no seconds.
std::string time_to_text(int time, std::string_view pattern = {});

// Letters with a modifier each: "d0/m0/a4 h:i0", "ds" weekday number, "dl" and "ml" names, "t"
// quarter, "c" third of the year, "q" half of the month.
std::string date_format(std::string_view pattern, int date, int time = 0);
std::string datetime_format(std::string_view pattern, double datetime);

// The codes are visible to scripts.
enum class DateTimeForm {
    short_date = 0,  // 15/03/23
    date = 1,        // 15/03/2023
    date_time = 2,   // 15/03/2023 09:05:00
    time = 3,        // 09:05:00
    time_date = 5,   // 09:05:00 15/03/2023
    access_sql = 10, // #2023/3/15 9:5:0#
    quoted_sql = 11, // '2023/3/15 9:5:0'
};
std::string datetime_to_text(DateTimeForm form, double datetime);

} // namespace core
