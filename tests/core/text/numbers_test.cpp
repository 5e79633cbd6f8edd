/*
 * Checks numbers on their way to text and back. Printing is tried plain, with a point before the
 * decimals, and grouped, with points between thousands and a comma before the decimals. Reading is
 * tried on texts that are a number only in part, for which the readers return what they got
 * instead of failing. The last test counts up codes that end in digits.
 */
#include "core/text/numbers.hpp"

#include "core/text/text.hpp"

#include <gtest/gtest.h>

#include <climits>

namespace core {

TEST(Numbers, PrintWithTheDecimalsAskedFor)
{
    struct Case {
        double value;
        int decimals;
        std::string text;
    };
    // With -1 the function picks the digits, and the binary noise in 0.1 + 0.2 disappears. Halves
    // go away from zero, and a result of zero loses its minus sign. With -2 the value goes to the
    // nearest 0.05: 1.28 is closer to 1.30 than to 1.25. Too large a number or too many decimals
    // gives asterisks.
    for (const Case& c : std::vector<Case>{{0.1 + 0.2, -1, "0.3"},
                                           {1e14, -1, "100000000000000"},
                                           {12.5, -1, "12.5"},
                                           {-1e-20, -1, "0"},
                                           {2.5, 0, "3"},
                                           {-2.5, 0, "-3"},
                                           {2.345, 2, "2.35"},
                                           {-0.001, 2, "0.00"},
                                           {1.26, -2, "1.25"},
                                           {1.28, -2, "1.30"},
                                           {1.22, -2, "1.20"},
                                           {1e26, 2, "************************"},
                                           {1, 17, "************************"}})
        EXPECT_EQ(double_to_text(c.value, c.decimals), c.text) << c.value << " to " << c.decimals;
    // The decimals are the first argument and the value the second. A double this large has no
    // fraction left to round, so it must come back unchanged.
    EXPECT_EQ(round_to_decimals(6, 1e300), 1e300);
}

TEST(Numbers, AreGroupedTheWayPeopleWriteThem)
{
    EXPECT_EQ(double_to_text_grouped(1234567.5), "1.234.567,5");
    // This grouping leaves out the points between thousands but keeps the decimal comma.
    EXPECT_EQ(double_to_text_grouped(1234567.5, 2, Grouping::point_only), "1234567,50");
    EXPECT_EQ(int_to_text_grouped(-123456), "-123.456");
    EXPECT_EQ(double_to_text_grouped(1e26, 2), "************************");
}

TEST(Numbers, AreReadAsFarAsTheyGo)
{
    // Brackets are passed over and do not make the number negative. Hexadecimal and inf, which
    // strtod would accept, are not read as such: 0x10 stops at the x and gives 0.
    for (auto [text, value] : std::map<std::string, double>{{"1.234,56", 1234.56},
                                                            {"(12)", 12},
                                                            {"-3,5 m", -3.5},
                                                            {"0x10", 0},
                                                            {"inf", 0},
                                                            {"", 0},
                                                            {"+,5", 0.5}})
        EXPECT_EQ(text_to_double(text), value) << text;
    // A value beyond int stays at the nearest limit instead of wrapping, however many digits
    // follow. A second sign ends the reading, so +-5 is 0.
    for (auto [text, value] : std::map<std::string, int>{{"2.002", 2002},
                                                         {" +42abc", 42},
                                                         {"+-5", 0},
                                                         {"99999999999", INT_MAX},
                                                         {"-99999999999", INT_MIN},
                                                         {std::string(50'000, '9'), INT_MAX}})
        EXPECT_EQ(text_to_int(text), value) << text.substr(0, 20);
    // The plain reader takes the point as the decimal mark and knows exponents: -1234.5 times 10
    // is -12345, and the x ends the number.
    EXPECT_EQ(text_to_double_plain("-1234.5e1x"), -12345);
}

TEST(Numbers, CodesCountOn)
{
    // Leading zeros keep the width, so A009 becomes A010, and the code grows only when every digit
    // is a 9, as from A999 to A1000. Blanks around it are dropped, and a code without digits gets
    // a 1, except the empty one, which starts at 0.
    for (auto [code, next] : std::map<std::string, std::string>{{"", "0"},
                                                                {"AB", "AB1"},
                                                                {" A009 ", "A010"},
                                                                {"A999", "A1000"},
                                                                {"X1234567", "X1234568"},
                                                                {"X1999999", "X2000000"},
                                                                {"ZZ999999", "ZZ1000000"}})
        EXPECT_EQ(str_increment_number(code), next) << code;
}

} // namespace core
