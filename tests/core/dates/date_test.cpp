#include "core/dates/date_text.hpp"

#include <gtest/gtest.h>

namespace core {

TEST(Date, CarriesPartsOutOfRange)
{
    struct {
        int day, month, year;
        MissingParts missing;
        int date;
    } cases[] = {
        {0, 13, 2023, MissingParts::keep, 20240100}, {32, 1, 2023, MissingParts::keep, 20230201},
        {-1, 3, 2023, MissingParts::keep, 20230227}, {-28, 3, 2023, MissingParts::keep, 20230131},
        {5, 6, 23, MissingParts::keep, 20230605},    {5, -1, 1975, MissingParts::keep, 19741105},
        {5, 0, 75, MissingParts::keep, 19750000},    {0, 0, 2024, MissingParts::last, 20241231},
        {0, 2, 2024, MissingParts::last, 20240229},  {0, 0, 2024, MissingParts::first, 20240101},
        {0, 0, 0, MissingParts::first, 0},
    };
    for (const auto& it : cases)
        EXPECT_EQ(date_make(it.day, it.month, it.year, it.missing), it.date)
            << it.day << "/" << it.month << "/" << it.year;
}

TEST(Date, AddsPeriodsAndKeepsMonthEnds)
{
    struct {
        int date, days, months, years, result;
    } cases[] = {
        {20230131, 0, 1, 0, 20230228},
        {20230228, 0, 1, 0, 20230331},
        {20240229, 0, 0, 1, 20250228},
        {20230228, 0, 0, 1, 20240229},
        {20230315, -43, 0, 0, 20230131},
        {20230301, -1, 0, 0, 20230228},
        {20231231, 1, 0, 0, 20240101},
        {20230515, 0, -5, 0, 20221215},
        {20230500, 0, 1, 0, 20230600},
        {20230115, 365, 0, 0, 20240115},
        {0, 5, 0, 0, 0},
    };
    for (const auto& it : cases)
        EXPECT_EQ(date_add(it.date, it.days, it.months, it.years), it.result) << it.date;
}

TEST(Date, CountsDays)
{
    EXPECT_EQ(date_days_between(20230101, 20230131), 31);
    EXPECT_EQ(date_days_between(20230100, 20230300), 90);
    EXPECT_EQ(date_days_between(20230115, 20230310, 20230200), 28);
    EXPECT_EQ(date_days_between(20230115, 20230310, 20230315), 10);
    EXPECT_EQ(date_days_between(20230115, 20230310, 20220000), 0);
    EXPECT_EQ(date_weekday(18991230), 5);
    EXPECT_EQ(date_weekday(20230515), 0);
    EXPECT_EQ(date_day_of_year(20241231), 366);
}

TEST(Date, CountsDateTimesFromTheirOrigin)
{
    EXPECT_DOUBLE_EQ(datetime_make(2023, 3, 15, 9, 5), 45000 + (9 * 60 + 5) / 1440.0);
    EXPECT_DOUBLE_EQ(datetime_join(18991229, 60000), -1.25);
    for (int date : {16000229, 18991229, 18991230, 20240229, 99991231}) {
        double value = datetime_join(date, 235959);
        EXPECT_EQ(datetime_to_date(value), date);
        EXPECT_EQ(datetime_to_time(value), 235959) << date;
    }
    EXPECT_EQ(datetime_to_date(0), 0);
    EXPECT_EQ(datetime_to_date(45000.5, Noon::next_day), 20230316);
    EXPECT_EQ(datetime_split(45000).weekday, 4);
    EXPECT_EQ(time_make(-1, 90, 61), 3101);
    EXPECT_EQ(hours_to_time(1.15), 10900);
}

TEST(Date, ReadsWhatPeopleType)
{
    int today = date_today_cached();
    int year = today / 10000 * 10000;
    struct {
        const char* text;
        int date;
    } cases[] = {
        {"150323", 20230315},
        {"15032023", 20230315},
        {"15/3", year + 315},
        {" 15-3-23 ", 20230315},
        {"5/2023", 20230501},
        {"1503", year + 315},
        {"15/0320", 20200315},
        {"1503/2020", 20200315},
        {"2023", 20230101},
        {"2023-03-15", 20230315},
        {"2023-03", 20230301},
        {"2023/3", 20230301},
        {"5/1999", 19990501},
        {"5-mar-2024", 20240305},
        {"2024 Marzo 5", 20240305},
        {"5 sep", year + 905},
        {"ene 2024", 20240101},
        {"Marzo 5, 2024", 20240305},
        {"15 de marzo de 2024", 20240315},
        {"1 de Enero del 2024", 20240101},
        {"3 de 5", 0},
        {"5-foo-2024", 0},
        {"el 5/3/2024", 0},
        {"mar 16/04/2024", 0}, // a Tuesday
        {"mar 16 de abril de 2024", 0},
        {"15 de marzo del año de 2024", 20240315},
        {"mar-16-2024", 20240316},
        {"mayo 5/2024", 20240505},
        {"2023-08-07T10:30:00", 20230807},
        {"/3/2024", 20240301},
        {"29/2/24", 20240229},
        {"29/2/2023", 0},
        {"5/13/2024", 0},
        {"3/23", 0},
        {"45/3/2024", 0},
        {"45", 0},
        {"31022024", 0},
        {"Hoy", today},
        {"*", 0},
        {"", 0},
        {"00/00/0000", 0},
        {"15", today / 100 * 100 + 15},
    };
    for (const auto& it : cases)
        EXPECT_EQ(date_parse(it.text), it.date) << it.text;
    EXPECT_EQ(date_parse("3500", PartialDate::raw), 35000000);
    EXPECT_EQ(date_parse("3/23", PartialDate::month_and_year), 20230301);
    EXPECT_EQ(date_parse("mar 23", PartialDate::month_and_year), 20230301);
    EXPECT_EQ(date_parse("23", PartialDate::month_and_year), 20230101);
    EXPECT_EQ(time_parse("930"), 93000);
    EXPECT_EQ(time_parse("9"), 90000);
    EXPECT_EQ(time_parse("9:30:15"), 93015);
    for (const char* text : {"15/3/2023 12:00", "15/3/2023 12", "15 mar 2023 12:00:00", "2023:03:15 12:00",
                             "2023-03-15 12:00+01:00", "2023-03-15 12:00-05:00", "15 de marzo de 2023 12:00"})
        EXPECT_DOUBLE_EQ(datetime_parse(text), 45000.5) << text;
    for (const char* text : {"15 mar 2023", "marzo 15 2023", "15/3/2023"})
        EXPECT_DOUBLE_EQ(datetime_parse(text), 45000) << text;
    EXPECT_TRUE(date_text_is_valid("15-03-2023"));
    EXPECT_FALSE(date_text_is_valid("5/03/2023x"));
}

TEST(Date, IsShownByPatterns)
{
    EXPECT_EQ(date_to_text(20230500, "dd/mm/aaaa"), "05/2023");
    EXPECT_EQ(date_to_text(20230515, "dddd d 'de' mmmm"), "Lunes 15 de Mayo");
    EXPECT_EQ(date_to_text(20230517, "ddd d-m-aa"), "Mié 17-5-23");
    EXPECT_EQ(date_to_text(20230515), "15/05/2023");
    EXPECT_EQ(time_to_text(93000), "9:30");
    EXPECT_EQ(time_to_text(93015), "9:30:15");
    EXPECT_EQ(time_to_text(93005, "hh:mm:sd"), "09:30:05");
    EXPECT_EQ(date_format("D0/m0/a2 h:i0 t c q dcl", 20231215, 90500), "15/12/23 9:05 4 3 2 Viel");
    EXPECT_EQ(datetime_to_text(DateTimeForm::access_sql, datetime_make(2023, 3, 15, 9, 5)),
              "#2023/3/15 9:5:0#");
    EXPECT_EQ(datetime_to_text(DateTimeForm::date, 0), "");
}

} // namespace core
