/*
 * Checks the variable that holds a number, text, date or time, and the table made of such
 * variables. The first test converts values between types, the second formats them for showing or
 * editing, and the third reads table cells inside and outside the filled part. Values that do not
 * fit a conversion give a limit or zero, not an exception.
 */
#include "core/value_table.hpp"

#include "core/error_record.hpp"

#include <gtest/gtest.h>

#include <cmath>

namespace core {

TEST(Variable, ConvertsBetweenTypes)
{
    // The decimals given are applied when the value is made, with halves going away from zero.
    EXPECT_EQ(Cvar(2.345, 2), Cvar(2.35, 2));
    EXPECT_EQ(Cvar(-2.345, 2).to_double(), -2.35);
    EXPECT_EQ(Cvar(-2.5).to_int(), -3);
    // Whole numbers stop at the limit of int, and a NaN becomes 0; a plain cast would be undefined
    // for both.
    EXPECT_EQ(Cvar(3000000000.7).to_int(), 2147483647);
    EXPECT_EQ(Cvar(std::nan("")).to_int(), 0);
    EXPECT_EQ(Cvar("1.234,5").to_double(), 1234.5);
    EXPECT_EQ(Cvar("1.234").to_int(), 1234);
    EXPECT_EQ(Cvar("none").to_int(), 0);
    EXPECT_EQ(Cvar(0.1 + 0.2).to_text(), "0.3");
    EXPECT_EQ(Cvar(0.00001).to_text(), "0.00001");
    // Small and large numbers are written out in full, without an exponent.
    EXPECT_EQ(Cvar(-1.23456789012345e-10).to_text(), "-0.000000000123456789012345");
    EXPECT_EQ(Cvar(1e15).to_text(), "1000000000000000");

    std::string text;
    EXPECT_EQ(Cvar("año").get_text_list(text), 0);
    EXPECT_EQ(text, "año");
    EXPECT_EQ(Cvar(5).get_text_list(text), -1);
    EXPECT_EQ(last_error().message, "Error en tipo de dato (Clis*<>3)");
}

TEST(Variable, IsShownToPeople)
{
    using enum Cvar::Form;
    using enum Cvar::Digits;
    Cvar area(12345.678, 2);
    Cvar thousands = area;
    // The factor divides the value for display only: 12345.68 is shown as 12,35 km².
    thousands.set_unit("km²", 1000);
    Cvar date, time, moment;
    // A day of 00 marks a date known only to the month, shown as 05/2023.
    date.set_date(20230500);
    time.set_time(93000);
    // The whole part counts days and the fraction is the time of day, so .5 is noon.
    moment.set_datetime(45000.5);
    struct {
        Cvar value;
        Cvar::Form form;
        Cvar::Digits digits;
        // Zero is shown as nothing, and so is 0.000001. The edited form drops closing zeros that
        // the shown form keeps, and the plain form writes a decimal point without grouping.
        const char* text;
    } cases[] = {
        {0, shown, grouped, ""},
        {1234567, shown, grouped, "1.234.567"},
        {1234567, shown, plain, "1234567"},
        {0.000001, shown, grouped, ""},
        {area, shown, grouped, "12.345,68"},
        {area, shown, plain, "12345.68"},
        {Cvar(1.5, 2), shown, grouped, "1,50"},
        {Cvar(1.5, 2), edited, grouped, "1,5"},
        {thousands, shown, grouped, "12,35 km²"},
        {date, edited, plain, "05/2023"},
        {time, shown, plain, "9:30"},
        {time, edited, plain, "09:30:00"},
        {moment, shown, plain, "15/03/2023 12:00:00"},
        {"100%", edited, plain, "100%"},
    };
    for (const auto& it : cases)
        EXPECT_EQ(it.value.format(it.form, it.digits), it.text);
}

TEST(ValueTable, AnswersEmptyOutside)
{
    // Three columns are filled row by row, so cell (1, 2) is the value at 1 * 3 + 2 = 5. A column
    // past the end runs on into the next row, as (0, 3) gives 3, while a position outside the
    // filled part gives an empty value.
    Cvartab table(3);
    for (int i = 0; i < 6; ++i)
        table.add(i);
    EXPECT_EQ(table.rows(), 2);
    EXPECT_EQ(table.cell(1, 2).to_int(), 5);
    EXPECT_EQ(table.cell(0, 3).to_int(), 3);
    EXPECT_TRUE(table.cell(5, 0).is_empty());
    EXPECT_TRUE(table.cell(-1, 0).is_empty());
}

} // namespace core
