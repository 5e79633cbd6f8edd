/*
 * Checks how numbers are spelled out in Spanish capitals, first whole ones and then ones with
 * decimals. Both tests walk a table whose rows hold an input and the exact words expected. Whole
 * numbers are asked for in both genders, because hundreds and a final one change before a feminine
 * noun; numbers with decimals are asked for in the masculine alone.
 */
#include "core/text/number_words.hpp"

#include <gtest/gtest.h>

#include <climits>

namespace core {

TEST(NumberWords, FollowTheirGenderAndTheNounBehindThem)
{
    struct Case {
        int value;
        std::string masculine, feminine;
    };
    // The sign is not spoken, and zero gives no words at all. A feminine noun changes the units
    // and the thousands but not the count of millions: 200,000,200 gives DOSCIENTOS MILLONES and
    // then DOSCIENTAS. The magnitude of INT_MIN, 2,147,483,648, is one more than an int can hold,
    // so it cannot be had by negating the int.
    for (const Case& c :
         std::vector<Case>{{0, "", ""},
                           {-7, "SIETE", "SIETE"},
                           {21, "VEINTIUN", "VEINTIUNA"},
                           {31, "TREINTA Y UN", "TREINTA Y UNA"},
                           {100, "CIEN", "CIEN"},
                           {101, "CIENTO UN", "CIENTO UNA"},
                           {1500, "MIL QUINIENTOS", "MIL QUINIENTAS"},
                           {21'000, "VEINTIUN MIL", "VEINTIUNA MIL"},
                           {1'000'000, "UN MILLON", "UN MILLON"},
                           {200'000'200, "DOSCIENTOS MILLONES DOSCIENTOS", "DOSCIENTOS MILLONES DOSCIENTAS"},
                           {INT_MIN,
                            "DOS MIL CIENTO CUARENTA Y SIETE MILLONES CUATROCIENTOS OCHENTA Y TRES MIL "
                            "SEISCIENTOS CUARENTA Y "
                            "OCHO",
                            "DOS MIL CIENTO CUARENTA Y SIETE MILLONES CUATROCIENTAS OCHENTA Y TRES MIL "
                            "SEISCIENTAS CUARENTA Y "
                            "OCHO"}})
    {
        EXPECT_EQ(int_to_words(c.value, Gender::masculine), c.masculine);
        EXPECT_EQ(int_to_words(c.value, Gender::feminine), c.feminine);
    }
}

TEST(NumberWords, SayTheirDecimals)
{
    struct Case {
        double value;
        int decimals;
        std::string text;
    };
    // Closing zeros of the decimals are dropped, so 21.5 to two places ends in CINCO, while
    // leading zeros are said one by one. Rounding comes first: 1.999 becomes 2.00 and loses its
    // CON. With -1 the function finds the decimals itself, here .64 and .31. A number too large to
    // spell gives asterisks.
    for (const Case& c : std::vector<Case>{{21.5, 2, "VEINTIUNO CON CINCO"},
                                           {0.05, 2, "CERO CON CERO CINCO"},
                                           {1.999, 2, "DOS"},
                                           {0.000001, 9, "CERO CON CERO CERO CERO CERO CERO UN"},
                                           {21'000.5, 2, "VEINTIUN MIL CON CINCO"},
                                           {31'021.5, 2, "TREINTA Y UN MIL VEINTIUNO CON CINCO"},
                                           {12'365'006'299.31, 2,
                                            "DOCE MIL TRESCIENTOS SESENTA Y CINCO MILLONES SEIS MIL "
                                            "DOSCIENTOS NOVENTA Y NUEVE CON TREINTA Y UN"},
                                           {89'536'600'559.01, 2,
                                            "OCHENTA Y NUEVE MIL QUINIENTOS TREINTA Y SEIS MILLONES "
                                            "SEISCIENTOS MIL QUINIENTOS CINCUENTA Y NUEVE CON CERO UN"},
                                           {4'295'000'000.64, -1,
                                            "CUATRO MIL DOSCIENTOS NOVENTA Y CINCO MILLONES "
                                            "CON SESENTA Y CUATRO"},
                                           {12'365'006'299.31, -1,
                                            "DOCE MIL TRESCIENTOS SESENTA Y CINCO MILLONES SEIS MIL "
                                            "DOSCIENTOS NOVENTA Y NUEVE CON TREINTA Y UN"},
                                           {1e12, 0, "UN BILLON"},
                                           {1e18, 0, "********"}})
        EXPECT_EQ(double_to_words(c.value, c.decimals, Gender::masculine), c.text);
}

} // namespace core
