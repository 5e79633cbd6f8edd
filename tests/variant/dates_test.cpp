/*
 * Checks that dates and times roll over, convert, compare and read back as expected. Values go in
 * as packed numbers, constructor arguments, day counts or text and come out as packed numbers or
 * text. The constructor of a date counts months from 0, while packed numbers and texts count them
 * from 1, so idate(2023, 4, 1) is 20230501.
 */
#include "variant/dates.hpp"

#include <gtest/gtest.h>

#include <stdexcept>
#include <typeinfo>

namespace vti {

TEST(Dates, RollOnBeyondTheirRange)
{
    // Month 13 rolls into January 2024 and its day 40 lies nine days beyond the 31st, which gives
    // 20240209.
    struct {
        int date, written;
    } cases[] = {
        {20230502, 20230502},
        {20230229, 20230301},
        {20240229, 20240229},
        {18991231, 18991231},
        {99991231, 99991231},
        {20231340, 20240209},
        {0, 0},
    };
    for (auto [date, written] : cases)
        EXPECT_EQ(idate::from_yyyymmdd(date).yyyymmdd(), written) << date;

    // 31 January plus one month would be 31 February; with 28 days in that month it rolls on to 3
    // March. Day 0 of March is then the last of February.
    idate day(2023, 0, 31);
    day.add(1, DatePart::month);
    EXPECT_EQ(day.yyyymmdd(), 20230303);
    day.set(0, DatePart::day);
    EXPECT_EQ(day.yyyymmdd(), 20230228);
    day.add(std::numeric_limits<int>::max(), DatePart::year);
    EXPECT_TRUE(day.is_none());
    // Unlike a packed number, the constructor refuses a month outside 0 to 11.
    EXPECT_THROW(idate(2023, 12, 1), std::out_of_range);
    EXPECT_THROW(idate(2023, -1, 1), std::out_of_range);
}

TEST(Dates, WeekdaysByLetter)
{
    idate monday(2023, 4, 1);
    EXPECT_EQ(monday.weekday(), 1);
    // The day itself counts: the next Monday from a Monday is that same day.
    EXPECT_EQ(idate::next_weekday('L', monday).yyyymmdd(), 20230501);
    EXPECT_EQ(idate::next_weekday('m', monday).yyyymmdd(), 20230502);
    EXPECT_EQ(idate::previous_weekday('D', monday).yyyymmdd(), 20230430);
    EXPECT_EQ(idate::last_weekday_of_year('X', 2023).yyyymmdd(), 20231227);
    EXPECT_EQ(idate::last_day_of_month(idate(2024, 1, 10)).yyyymmdd(), 20240229);
    EXPECT_EQ(idate::last_day_of_month(idate(9999, 11, 10)).yyyymmdd(), 99991231);
    EXPECT_THROW(idate::next_weekday('A', monday), std::bad_cast);
}

TEST(Dates, DatabaseTimesAreTheClockOnTheWall)
{
    // Day 25569 is 1 January 1970 and the half is noon. Day 0 means no date.
    icalendar noon = icalendar::from_ole_date(25569.5);
    EXPECT_EQ(noon.format("%Y-%m-%d %T"), "1970-01-01 12:00:00");
    EXPECT_EQ(noon.to_ole_date(), 25569.5);
    EXPECT_TRUE(icalendar::from_ole_date(0).is_none());
    EXPECT_EQ(icalendar::from_ole_date(0).format("%Y"), "");
}

TEST(Dates, TimesOfDay)
{
    EXPECT_EQ(itime::from_hhmmss(90503).hhmmss(), 90503);
    EXPECT_EQ(itime::from_seconds(3723).hhmmss(), 10203);
    EXPECT_EQ(itime(1, 2, 3).seconds(), 3723);
}

TEST(Dates, Compare)
{
    icalendar morning = icalendar::from_ole_date(45000.3);
    icalendar evening = icalendar::from_ole_date(45000.8);
    EXPECT_EQ(morning.compare(evening), 0);
    // The two differ in the time of day alone, which compare leaves aside. 2 says that the left
    // one is earlier, 1 that it is later, and no date counts as earlier than a date.
    EXPECT_EQ(morning.compare_exact(evening), 2);
    EXPECT_EQ(morning.compare(icalendar::none()), 1);
}

TEST(Dates, ReadWhatTheyWrite)
{
    icalendar moment;
    EXPECT_TRUE(moment.parse("31/12/2023 23:59", "%d/%m/%Y %H:%M"));
    EXPECT_EQ(moment.format("%Y%m%d%H%M%S"), "20231231235900");
    // A text that can't be read also clears the value of the parse before.
    EXPECT_FALSE(moment.parse("mañana", "%d/%m/%Y"));
    EXPECT_TRUE(moment.is_none());
}

} // namespace vti
