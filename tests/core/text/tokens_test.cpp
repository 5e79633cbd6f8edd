/*
 * Checks the search for texts and brackets, and the cutting of lists and option texts into pieces.
 * Much of it turns on what hides a separator: quotes, brackets and backslashes can each protect a
 * comma. Token functions take their piece off the front of a view that the caller keeps, so
 * repeated calls walk through the text until no token comes back.
 */
#include "core/text/tokens.hpp"

#include "core/error_record.hpp"
#include "core/text/splitting.hpp"

#include <gtest/gtest.h>

namespace core {

using Texts = std::vector<std::string>;

TEST(TextSearch, FindsInEveryMode)
{
    EXPECT_EQ(str_find("el ÁRBOL", "árbol", CompareMode::ignore_case), 3u);
    EXPECT_EQ(str_find("el ÁRBOL", "árbol"), std::string::npos);
    // An empty text is never found, unlike with std::string::find, which would answer 0.
    EXPECT_EQ(str_find("árbol", ""), std::string::npos);
    // The commas at 4, 10 and 15 are hidden by quotes, brackets and a backslash, which leaves the
    // one at 17.
    EXPECT_EQ(str_find("a \"b,c\" (d,e) \\, ,", ",", CompareMode::exact, Skip::groups), 17u);
    EXPECT_EQ(str_find_char("xÑ", U'ñ', CompareMode::ignore_case), 1u);
    EXPECT_EQ(str_find_last("aXaxa", "AX", CompareMode::ignore_case), 2u);
}

TEST(TextSearch, ReplacesWhatItFinds)
{
    // A replacement that contains the searched text is not searched again, or this would never
    // end. Otherwise the work goes on until nothing is found: five blanks shrink to three, two and
    // one, and removing ab from aabb leaves another ab to remove. Case is ignored in the search,
    // as the ñ replaced for Ñ shows.
    EXPECT_EQ(str_replace("banana", "a", "aa"), "baanaanaa");
    EXPECT_EQ(str_replace("a1a", "a", "A"), "A1A");
    EXPECT_EQ(str_replace("año AÑO", "Ñ", "n"), "ano AnO");
    EXPECT_EQ(str_replace("a     b", "  ", " "), "a b");
    EXPECT_EQ(str_replace("aabb", "ab", ""), "");
    EXPECT_EQ(str_replace("banana", "A", "o", Occurrences::first), "bonana");
    EXPECT_EQ(str_replace(std::string(50'000, ','), ",", ";"), std::string(50'000, ';'));
}

TEST(TextSearch, BracketsFindTheirPartner)
{
    EXPECT_EQ(strcie("(a[b)c]", Nesting::same_kind), 4u);
    // The escaped bracket at 3, the inner pair at 4 and 6 and the quoted bracket at 8 are all
    // passed over before the partner at 10.
    EXPECT_EQ(strcie("(a\\)(b)')')c", Nesting::all_kinds), 10u);
    // Failures return npos and leave their reason in the last error. The long run of braces checks
    // that deep nesting ends in an error too, where one level of recursion per bracket could
    // exhaust the stack.
    for (auto [text, message] :
         std::map<std::string, std::string>{{"(a[b)c]", "Paréntesis incorrectos"},
                                            {"{a[b}", "Corchetes incorrectos"},
                                            {"\"a", "Comillas incorrectas"},
                                            {"a", "strcie: En caracter inicial"},
                                            {std::string(50'000, '{'), "Llaves incorrectas"}})
    {
        EXPECT_EQ(strcie(text, Nesting::all_kinds), std::string::npos);
        EXPECT_EQ(last_error().message, message);
    }
}

TEST(Tokens, ComeOneByOne)
{
    // The view is this lambda's own copy, and take receives it by reference to shorten it. The
    // loop tests the optional and not the text, because an empty token is still a token.
    auto tokens = [](std::string_view rest, auto take) {
        Texts all;
        while (auto token = take(rest))
            all.emplace_back(*token);
        return all;
    };
    // An empty piece between separators counts, but a separator at the very end opens no further
    // one.
    EXPECT_EQ(tokens("a,,b,", [](auto& rest) { return str_token(rest, ','); }), (Texts{"a", "", "b"}));
    // Separator 0 cuts at any run of blanks, and line breaks are blanks too.
    EXPECT_EQ(tokens(" a \r\n b ", [](auto& rest) { return str_token(rest, 0); }), (Texts{"a", "b"}));
    // A carriage return is dropped only together with the line feed behind it, so the last one
    // stays.
    EXPECT_EQ(tokens("a\r\n\r\nb\r", [](auto& rest) { return str_token(rest, '\n'); }),
              (Texts{"a", "", "b\r"}));
    // The trimming form also leaves out pieces that are empty.
    EXPECT_EQ(tokens("a \r\n\r\n b\r\n", [](auto& rest) { return str_token_trim(rest, '\n'); }),
              (Texts{"a", "b"}));
    EXPECT_EQ(tokens("a\\,b (c,d) , 'e,'", [](auto& rest) { return str_token_quoted_trim(rest, ','); }),
              (Texts{"a\\,b (c,d)", "'e,'"}));
    // A bracket that never closes ends the walk: the rest gives no token at all.
    EXPECT_EQ(tokens("a,(b,c", [](auto& rest) { return str_token_quoted(rest, ','); }), (Texts{"a"}));
}

TEST(Tokens, OptionTexts)
{
    EXPECT_EQ(str_unwrap(" (a) "), "a");
    // The outer brackets stay, because the first one closes before the end of the text.
    EXPECT_EQ(str_unwrap("(a)(b)"), "(a)(b)");
    EXPECT_EQ(key_value_of("x=1;Base=obra;", "base", ";"), "obra");
    EXPECT_EQ(key_value_of("x=1", "y", ";"), std::nullopt);

    struct Case {
        std::string text;
        int value;
        int skip = 0;
    };
    // The arguments after the letter are the value if the letter is missing (7), the value if it
    // has no number (3) and the limits, so m-50 is held at -9. A skip of 1 passes over one number
    // and its colon: m5:6 gives 6, and m5 falls back to 7 because nothing follows.
    for (const Case& c : std::vector<Case>{{"", 7},
                                           {"n5", 7},
                                           {"am", 3},
                                           {"m5", 5},
                                           {"m-50", -9},
                                           {"m5:6", 6, 1},
                                           {"m5", 7, 1},
                                           {"m:x", 3, 1}})
        EXPECT_EQ(modifier_value(c.text, 'm', 7, 3, -9, 9, c.skip), c.value) << c.text;
}

TEST(Splitting, CutsAndJoinsLists)
{
    EXPECT_EQ(split_to_list("a, \"b,c\" ,d", ',', Trim::both_sides, Skip::quotes),
              (Texts{"a", "\"b,c\"", "d"}));
    EXPECT_EQ(split_to_list("a, \"b,c\" ,d", ',').size(), 4u);
    // A piece that is no number becomes 0 instead of vanishing, so later numbers keep their
    // places.
    EXPECT_EQ(split_to_ints("1, 2 ,x"), (std::vector<int>{1, 2, 0}));
    EXPECT_EQ(ints_to_text_limited(std::vector<int>{1, 2, 3, 4, 5, 6, 7}, 3), (Texts{"1,2,3", "4,5,6", "7"}));
    EXPECT_EQ(quoted_list(Texts{"A", "O'B"}), "'A','O''B'");
    EXPECT_EQ(quoted_list(Texts{}), "");
    EXPECT_EQ(datetime_text_split("15/03/2023 9:30").date, 20230315);
    EXPECT_EQ(datetime_text_split("15/03/2023 9:30").time, 93000);
    // Without a time the date is not read either.
    EXPECT_EQ(datetime_text_split("15/03/2023").date, 0);
}

TEST(Splitting, ListsContainNumbersAndTexts)
{
    // Ranges include both ends and may be negative: -3--1 runs from -3 to -1 and so contains -2.
    // The empty entry between two commas does not count as 0.
    for (auto [number, contained] :
         std::map<int, bool>{{4, true}, {9, true}, {6, false}, {-2, true}, {0, false}})
        EXPECT_EQ(number_list_contains("1, 3-5,,9,-3--1", number), contained) << number;
    // Entries are compared whole, without case and without the blanks around them.
    EXPECT_TRUE(text_list_contains("obra, Año ", "AÑO"));
    EXPECT_FALSE(text_list_contains("obra,año", "an"));
}

} // namespace core
