/*
 * Checks three uses of wildcards: matching a whole text, searching with patterns joined by logical
 * words, and building a new file name from the parts that matched. Both comparing functions return
 * 0 for a match, as strcmp does, which is why the tests compare with 0 before looking at the
 * expected answer. Very long inputs appear in both to show that neither time nor nesting gets out
 * of hand.
 */
#include "core/text/wildcards.hpp"

#include <gtest/gtest.h>

namespace core {

namespace {

struct Case {
    std::string text, pattern;
    bool matches;
};

} // namespace

TEST(Wildcards, MatchWholeTexts)
{
    // Square brackets take one character of a set, and braces take a run of them that may be
    // empty, so {0-9}a matches both 123a and a. A run in braces that reaches the end of the text
    // does not match, even with a star behind it. A leading ! turns the whole pattern round. The
    // last case would take a number of steps growing with the cube of the length if every star
    // tried all its positions again.
    for (const Case& c : std::vector<Case>{{"abc", "a*", true},
                                           {"abc", "*c", true},
                                           {"abcb", "*b", true},
                                           {"abcd", "abc", false},
                                           {"", "*", true},
                                           {"bx", "[a-c]x", true},
                                           {"dx", "[a-c]x", false},
                                           {"dx", "[!a-c]x", true},
                                           {"123a", "{0-9}a", true},
                                           {"a", "{0-9}a", true},
                                           {"A12", "A{0-9}", false},
                                           {"A12", "A{0-9}*", false},
                                           {"A12x", "A{0-9}x", true},
                                           {"informe.doc", "!*.txt", true},
                                           {"informe.txt", "!*.txt", false},
                                           {"aaab", "*aab", true},
                                           {"xaybazb", "*a?b*zb", true},
                                           {"año", "a?o", true},
                                           {"a", "[a", false},
                                           {std::string(50'000, 'a'), "*a*a*a*b", false}})
        EXPECT_EQ(wildcard_compare(c.text, c.pattern) == 0, c.matches)
            << c.text.substr(0, 20) << " " << c.pattern;
}

TEST(Wildcards, SearchesInWords)
{
    // The words y, o and ^ mean and, or and exclusive or. The y binds tighter than the o: obra o
    // casa y casa holds for obra, while the version with brackets fails. Three true parts joined
    // by ^ give true, since the first two cancel out. Blanks inside a part belong to it and are
    // counted, so TUBO 32 does not match a text with two blanks. A text equal to the whole pattern
    // matches even if the pattern contains an operator, as pan y vino does. Unclosed brackets
    // match nothing.
    for (const Case& c : std::vector<Case>{{"obra nueva", "obra* y *nueva", true},
                                           {"obra nueva", "casa* o obra*", true},
                                           {"obra nueva", "obra* ^ *nueva", false},
                                           {"obra nueva", "obra* ^ *nueva ^ *", true},
                                           {"obra", "obra o casa y casa", true},
                                           {"obra", "(obra o casa) y casa", false},
                                           {"obra", "!(casa o piso) y obra", true},
                                           {"TUBO 32", "TUBO 32", true},
                                           {"TUBO32", "TUBO 32", false},
                                           {"TUBO 32", "!TUBO 32", false},
                                           {"TUBO  32", "TUBO  32 o TUBO 40", true},
                                           {"TUBO  32", "TUBO 32 o TUBO 40", false},
                                           {"obra nueva 3", "obra nueva* o casa*", true},
                                           {"obra nueva 3", "! ( obra nueva* o casa* )", false},
                                           {"pan y vino", "pan y vino", true},
                                           {"casa", "!(casa o piso) y obra", false},
                                           {"a y", "a y", true},
                                           {"obra", "(obra o casa", false},
                                           {"obra", "\\( y obra", false},
                                           {"obra", " ", false}})
        EXPECT_EQ(pattern_compare(c.text, c.pattern) == 0, c.matches) << c.pattern;
    // The brackets never close, so the answer has to be no match, reached without running out of
    // stack.
    EXPECT_NE(pattern_compare("a", std::string(50'000, '(').append(" y a")), 0);
}

TEST(Wildcards, RenameByPattern)
{
    EXPECT_EQ(wildcard_substitute("*.txt", "*.bak", "informe.txt"), "informe.bak");
    // Wildcards are paired by kind and not by position. The stars take a-b and txt and the
    // question mark takes c, so the new name starts with c although the star comes first in the
    // old pattern.
    EXPECT_EQ(wildcard_substitute("*-?.*", "?_*.*", "a-b-c.txt"), "c_a-b.txt");
    // A name that does not match gives no result, which is different from an empty name.
    EXPECT_EQ(wildcard_substitute("*.txt", "*.bak", "informe.doc"), std::nullopt);
}

} // namespace core
