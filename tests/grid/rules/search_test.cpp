/*
 * Checks the rules that look for a text in a column and those that replace it, over small tables
 * in memory. Loops walk lists of cases, and most name the failing one by its text. A search
 * answers with a row or with no value, while a replacement writes into the cells, so its cases
 * build them anew.
 */
#include "grid/rules/search.hpp"

#include "grid/rules/replacing.hpp"
#include "grid/table_cells.hpp"

using namespace grid;

TEST(SearchTest, FindsFoldedTextsAndGroupedNumbers)
{
    using enum SearchRange;
    TableCells cells =
        TableCells::column({"Camión", "", "1.234,5", "EL CAMION", std::string(300, 'x').append("fin")});
    struct Case {
        std::string text;
        SearchRange range;
        // Both may lie outside the table: below -1 begins with the first row, above 5 with the
        // last, and a `found` of -1 means no row.
        int current, found;
        Numbers numbers = Numbers::also_grouped;
    };
    // Case and accents are folded, so CAMIÓN below row 0 is found in EL CAMION at 3. The current
    // row is not part of a search below or above it: from 3, neither gives 3.
    for (const Case& each : std::vector<Case>{
             {"camion", all_rows, 2, 0},
             {"CAMIÓN", below, 0, 3},
             {"camion", below, 3, -1},
             {"camion", above, 3, 0},
             {"camion", above, 0, -1},
             {"camion", above, 5, 3},
             {"fin", below, -1, 4},
             {"1234,5", all_rows, 0, 2},
             {"1234,5", all_rows, 0, -1, Numbers::as_typed},
         })
    {
        auto row =
            find_text(cells, cells.headings[0], each.text, each.range, ViewRow{each.current}, each.numbers);
        EXPECT_EQ(row.value_or(ViewRow{-1}).value, each.found) << each.text << " from " << each.current;
    }
}

TEST(SearchTest, BeginningsAreSoughtRoundTheEnd)
{
    TableCells cells = TableCells::column({"Ana", "beto", "Álvaro", "Alba"});
    const Column& column = cells.headings[0];
    EXPECT_EQ(find_beginning(cells, column, "ÁL", ViewRow{0}), ViewRow{2});
    // Row 4 is one past the last, and the search goes on at the top.
    EXPECT_EQ(find_beginning(cells, column, "an", ViewRow{4}), ViewRow{0});
    // Unlike the beginnings above, no folding is expected here: Álvaro at 2 is passed over for
    // Alba at 3, and B does not find beto.
    EXPECT_EQ(find_first_letter(cells, {column}, 'A', ViewRow{0}), ViewRow{3});
    EXPECT_EQ(find_first_letter(cells, {column, Direction::descending}, 'A', ViewRow{0}), ViewRow{3});
    EXPECT_FALSE(find_first_letter(cells, {column}, 'B', ViewRow{0}));
}

TEST(ReplacingTest, ReportsTheChangedCells)
{
    struct Case {
        std::string entry;
        bool whole_cells;
        Texts after;
    };
    // In "110 10" the first 10 is the one inside 110, which gives "17 10". What follows \1 is not
    // searched, yet it goes when the text before it is replaced. A star carries the rest over: 110
    // 10 becomes 210 10.
    for (const Case& each : std::vector<Case>{
             {"10 7", false, {"7", "17 10", "a b\1icon"}},
             {"10 7", true, {"7", "110 10", "a b\1icon"}},
             {"\"a b\" \"c  d\"", false, {"10", "110 10", "c  d"}},
             {"icon x", false, {"10", "110 10", "a b\1icon"}},
             {"1* 2*", true, {"20", "210 10", "a b\1icon"}},
         })
    {
        TableCells cells = TableCells::column({"10", "110 10", "a b\1icon"});
        Replacement replacement = Replacement::parse(each.entry);
        replacement.whole_cells = each.whole_cells;
        // Zero means success, not a count: the case that changes no cell expects it too.
        EXPECT_EQ(replace_in_column(cells, cells.headings[0], replacement), 0);
        EXPECT_EQ(cells.texts(), each.after) << each.entry;
    }

    const Texts sizes{"8*25*30", "80*25", "teja"};
    // When no cell matches the pattern, the star is an ordinary character and both stars of
    // 8*25*30 are replaced. With t* one cell matches, and teja is replaced whole.
    for (const auto& [entry, matching, after] : std::vector<std::tuple<std::string, int, Texts>>{
             {"* x", 0, {"8x25x30", "80x25", "teja"}},
             {"t* x", 1, {"8*25*30", "80*25", "x"}},
         })
    {
        TableCells cells = TableCells::column(sizes);
        Replacement replacement = Replacement::parse(entry);
        EXPECT_EQ(settle_pattern(replacement, cells, cells.headings[0]), matching) << entry;
        EXPECT_EQ(replace_in_column(cells, cells.headings[0], replacement), 0);
        EXPECT_EQ(cells.texts(), after) << entry;
    }
    // No destination and an empty one differ: only the quotes ask for the text to be erased.
    EXPECT_FALSE(Replacement::parse("solo ").destination);
    EXPECT_EQ(Replacement::parse("fuera \"\"").destination, "");
}

TEST(ReplacingTest, StopsAtARefusal)
{
    TableCells cells = TableCells::column({"a1", "a2", "a3"});
    cells.refused = "b2";
    // The refusal ends the run at a2: a1 stays changed and a3 is never reached.
    EXPECT_EQ(replace_in_column(cells, cells.headings[0], Replacement::parse("a b")), -1);
    EXPECT_EQ(core::last_error().message, "No vale (a2 > b2)");
    EXPECT_EQ(cells.texts(), (Texts{"b1", "a2", "a3"}));
}
