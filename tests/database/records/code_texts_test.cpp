/*
 * Checks how lists of codes become SQL conditions with parameters, and how codes are cut out of
 * longer texts; it works on plain text without a database.
 */
#include "database/records/code_texts.hpp"

#include <gtest/gtest.h>

namespace database {
namespace {

TEST(CodeTexts, AListBecomesACondition)
{
    // Patterns go before plain codes: "C,A*,B,#" gives "A%" and "_" first, then C and B, so the
    // values stay in the order of the question marks.
    struct {
        std::string_view list;
        std::string_view text;
        std::vector<Cvar> values;
    } cases[] = {
        {"A*,B", "(auxpronat.cod like ? or auxpronat.cod = ?)", {"A%", "B"}},
        {"A, O'B", "auxpronat.cod in (?, ?)", {"A", "O'B"}},
        {"A?", "auxpronat.cod like ?", {"A_"}},
        {"C,A*,B,#",
         "(auxpronat.cod like ? or auxpronat.cod like ? or auxpronat.cod in (?, ?))",
         {"A%", "_", "C", "B"}},
        {"", "", {}},
    };
    for (const auto& it : cases) {
        const Statement condition = code_list_condition(it.list);
        EXPECT_EQ(condition.text, it.text);
        EXPECT_EQ(condition.values, it.values) << it.list;
    }
}

TEST(CodeTexts, ReadsTheCodeBeforeTheMiddleDot)
{
    EXPECT_EQ(text_before_middle_dot(" A1 · Añejo · x"), "A1");
    EXPECT_EQ(text_before_middle_dot("A1"), "");
    EXPECT_EQ(quote_to_acute("l'Hospitalet"), "l´Hospitalet");
}

TEST(CodeTexts, TakesCodesApart)
{
    EXPECT_EQ(code_before_dot("70.1.2"), "70");
    // The first dot divides the code; without a dot the whole text counts as the part after it.
    EXPECT_EQ(code_after_dot("70.1.2"), "1.2");
    EXPECT_EQ(code_before_dot("70"), "");
    EXPECT_EQ(code_after_dot("70"), "70");
    EXPECT_EQ(digits_of_text("B-12.345.678 x"), "12345678");
}

} // namespace
} // namespace database
