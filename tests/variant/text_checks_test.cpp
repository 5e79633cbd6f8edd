/*
 * Checks the tests for numbers, mail addresses and Spanish identity numbers, and the small helpers
 * for text. The checks share one signature, so a single table holds for each of them the texts to
 * accept and those to refuse.
 */
#include "variant/text_checks.hpp"

#include "variant/text_utilities.hpp"

#include <gtest/gtest.h>

namespace dutil {

TEST(TextChecks, AcceptWhatTheyName)
{
    struct Case {
        bool (*check)(std::string_view);
        std::vector<std::string> accepted;
        std::vector<std::string> refused;
    };
    // A check that went one call deeper for each character could run out of stack on this.
    const std::string long_number(50'000, '1');
    // The letter of a DNI follows from the number modulo 23: 12345678 leaves 14, which is Z, and 0
    // leaves 0, which is T.
    for (const Case& c : std::vector<Case>{
             {is_integer_text, {"3", "-3", long_number}, {"", "-", "+3", "3.0", "3\n"}},
             {is_decimal_text, {"-12.5", "12", long_number}, {"12.", ".5", "1.2.3", "1,5"}},
             {is_email,
              {"a+b-c.d_e@x-y.z.com", "A@b.es"},
              {"", "a", "@b.es", "a@b", "a@b.e", "a@.es", "a@b..es", "a.@b.es", "a..b@b.es", "a@b@c.es",
               "a@b.c-d.es", "ñ@b.es", "a@b.es\n"}},
             {check_dni, {"12345678Z", "12345678z", "0T"}, {"12345678A", "-2W", "Z", long_number + "?"}},
             {check_nie, {"X1234567L", "x1234567l"}, {"1234567L", "A1234567L", "X1234567A"}},
             {check_cif, {"B12345678", "Q1234567A", "J1234567?"}, {"B1234567A", "Q1234567a", "B1234567"}},
             {check_nif,
              {"12345678Z", "X1234567L", "B12345678", "K12345678Z"},
              {"", "0T", "I1234567A", "B1234567A"}}})
    {
        for (const std::string& text : c.accepted)
            EXPECT_TRUE(c.check(text)) << text.substr(0, 20);
        for (const std::string& text : c.refused)
            EXPECT_FALSE(c.check(text)) << text.substr(0, 20);
    }
}

TEST(TextUtilities, ChangeOnlyWhatTheyName)
{
    EXPECT_EQ(to_lower("AÑÁ‘"), "añÁ‘");
    // In UTF-8 ñ is C3 B1 and ± is C2 B1, so changing the byte B1 by itself would spoil ±.
    EXPECT_EQ(to_upper("añá±"), "AÑá±");
    // The dot and $1 are plain characters here, not a pattern: "axb" stays.
    EXPECT_EQ(replace_all("a.b axb a.b", "a.b", "$1"), "$1 axb $1");
    EXPECT_EQ(to_hex(std::string("\0\xFF", 2)), "00FF");
    EXPECT_EQ(new_guid_text().size(), 32u);
    EXPECT_NE(new_guid_text(), new_guid_text());

    using Texts = std::vector<std::string>;
    EXPECT_EQ(split("a,b,,c", ","), (Texts{"a", "b", "", "c"}));
    // Empty pieces at the start and in the middle are kept, one at the end is dropped, and an
    // empty text has no pieces.
    EXPECT_EQ(split("||a||", "||"), (Texts{"", "a"}));
    EXPECT_EQ(split("", ","), Texts{});
}

} // namespace dutil
