#pragma once

#include "platform/clock.hpp"

// Dates and times are plain numbers, as the databases store them:
//   a date is yyyymmdd, 0 for none; a month or a day of 0 is not given (20230500 is May 2023);
//   a time of day is hhmmss;
//   a date-time is a double: whole days since 30 December 1899, the fraction is the time of day
//   (before that day the fraction counts away from 0). Next to 0 means none.
namespace core {

// What becomes of a month or day that is not given.
enum class MissingParts { keep, first, last };

// Parts out of range carry over: month 13 is January of the next year. Years below 100 are
// those around 2000. Filling the parts also replaces an improbable year by the current one.
int date_make(int day, int month, int year, MissingParts missing = MissingParts::keep);
int date_complete(int date, MissingParts missing);

// The last day of a month stays the last day when months or years are added.
int date_add(int date, int days, int months = 0, int years = 0);

// Both ends count. A period (a month or a year, as a date without its smaller parts) clips them.
int date_days_between(int from, int to, int period = 0);

int date_weekday(int date); // 0 is Monday
int date_day_of_year(int date);
int days_in_month(int month, int year);
int date_days_in_month(int date);

// Today as it was when the request entered, so that a request that runs into midnight has one
// date. `process_date_renew` takes it anew for this thread.
int date_today_cached();
void process_date_renew();

int date_current();
int time_now();
double datetime_now(); // in whole seconds
double datetime_now_utc();

int time_make(int hours, int minutes, int seconds); // carries, within one day
int time_to_seconds(int time);
int seconds_to_time(int seconds); // hours may pass 24
double time_to_hours(int time);
int hours_to_time(double hours);

struct DateTimeParts {
    int year = 0, month = 0, day = 0;
    int weekday = 0; // 1 is Sunday
    int day_of_year = 0;
    int hour = 0, minute = 0, second = 0;
};

double datetime_make(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);
double datetime_from_tm(const platform::LocalTime& time);
DateTimeParts datetime_split(double datetime);

double date_to_datetime(int date);
double time_to_datetime(int time);
double datetime_join(int date, int time);
enum class Noon { same_day, next_day };
int datetime_to_date(double datetime, Noon noon = Noon::same_day); // next_day: from noon on
int datetime_to_time(double datetime);

} // namespace core
