/*
 * Checks how a cell's text is classed and how whole columns are ordered by the classes of their
 * cells. Sorting gives row numbers and does not move the cells, so the tests read the texts
 * through those rows. Later tests cover values that carry their own order, several sort columns
 * and an interrupted sort.
 */
#include "grid/rules/sorting.hpp"

#include "core/temporarily.hpp"
#include "core/text/number_separators.hpp"
#include "grid/rules/text_kind.hpp"
#include "grid/table_cells.hpp"

using namespace grid;

TEST(TextKindTest, TellsNumbersFromCodes)
{
    using enum TextKind;
    struct Case {
        std::string cell;
        TextKind kind;
        CellAlignment alignment = CellAlignment::by_value;
    };
    // The point groups thousands, so 1.10 and 1.2500 are codes, as are numbers with a leading
    // zero. Alignment can overrule the text: 12 set to the left is a word, but 1.10 set to the
    // right stays a code. Hours may pass 24, minutes may not pass 59, and a date needs its year.
    // Only the text before \1 is judged.
    for (const Case& each : std::vector<Case>{
             {"1250", number},
             {"900,5", number},
             {"-1.250,50", number},
             {"0,5", number},
             {"(12.345.678)", number},
             {"12 %", number, CellAlignment::centre},
             {"-", number},
             {"12\1icon", number},
             {"12", word, CellAlignment::left},
             {"12-3", word},
             {"\1icon", word},
             {"01.02", code},
             {"1.10", code, CellAlignment::right},
             {"01.250", code},
             {"1.2500", code},
             {"0012", code},
             {"1,2,3", code},
             {"600 123 456", code},
             {"1234567890123456", code},
             {"15/03/2023", date},
             {"15/3", word},
             {"168:30", hours},
             {"23:05:10", hours},
             {"1:100", word},
             {"15/03/2023 9:30", moment},
             {"1/2 9:75", word},
         })
        EXPECT_EQ(text_kind(each.cell, each.alignment), each.kind) << each.cell;
    // The grouping mark takes several bytes in UTF-8, so it has to be handled as a text and not as
    // one character.
    core::Temporarily separators{core::number_separators, {"’", ',', ';'}};
    EXPECT_EQ(text_kind("1’234,5"), number);
}

TEST(SortingTest, OrdersAColumnByItsKind)
{
    // One word among numbers makes the column sort as text, hence 10, 15, 9, x. Dates keep their
    // order in time even among words, and come after them. Codes of digits alone go by value (01,
    // 11, 100), but with 10.115 among them the order is that of text. Texts that fold to the same,
    // such as ÁRBOL and arbol, stay in their first order.
    for (const auto& [before, after] : std::vector<std::pair<Texts, Texts>>{
             {{"10", "9", "15", "-1,5", "1.000"}, {"-1,5", "9", "10", "15", "1.000"}},
             {{"10", "9", "15", "x"}, {"10", "15", "9", "x"}},
             {{"01/02/2024", "15/01/2024", "31/12/2023"}, {"31/12/2023", "15/01/2024", "01/02/2024"}},
             {{"01/02/2024 10:00", "01/02/2024 9:00", "15/01/2024 23:00"},
              {"15/01/2024 23:00", "01/02/2024 9:00", "01/02/2024 10:00"}},
             {{"Ω", "ñu", "Oso", "ÁRBOL", "nuez", "arbol", "Árbol"},
              {"ÁRBOL", "arbol", "Árbol", "nuez", "ñu", "Oso", "Ω"}},
             {{"?", "2", "1"}, {"1", "2", "?"}},
             {{"1.100", "01.02", "1.10", "01"}, {"01", "01.02", "1.10", "1.100"}},
             {{"100", "11", "10.115", "01"}, {"01", "10.115", "100", "11"}},
             {{"100", "11", "01"}, {"01", "11", "100"}},
             {{"10:00", "168:00", "9:30", "9"}, {"9", "9:30", "10:00", "168:00"}},
             {{"10:00", "9:30", "x"}, {"10:00", "9:30", "x"}},
             {{"x", "28/09/2017 9:30", "b", "03/10/2017"}, {"b", "x", "28/09/2017 9:30", "03/10/2017"}},
         })
    {
        TableCells cells = TableCells::column(before);
        std::optional<SortedRows> sorted = sorted_rows(cells, std::vector<SortColumn>{{cells.headings[0]}});
        EXPECT_EQ(cells.texts_of(sorted->rows), after);
        EXPECT_EQ(sorted->complete, before[0] != "?");
        // Each row costs one request, however many comparisons the sort makes.
        EXPECT_EQ(cells.requests, std::ssize(before));
    }
}

TEST(SortingTest, NumbersOfTheWindowAndChoicesAreNotJudgedByTheirTexts)
{
    core::Cvar metres{900.0, 0}, kilometres{1500.0, 1};
    metres.set_unit("m");
    kilometres.set_unit("km", 1000);
    TableCells cells{{{kilometres, 1, "a"}, {metres, "", "b"}, {"", 0, "c"}, {metres, "", "d"}}};
    cells.headings[1].items.texts = {"Usado", "Nuevo"};
    auto sorted = [&](int column) {
        return cells.texts_of(sorted_rows(cells, std::vector<SortColumn>{{cells.headings[column]}})->rows, 2);
    };
    // The values 900 and 1500 decide across their units, the empty cell goes first, and the equal
    // b and d keep their order.
    EXPECT_EQ(sorted(0), (Texts{"c", "b", "d", "a"}));
    // Choices go by index and not by name: Usado is 0 and precedes Nuevo, which is 1. Cells
    // without a choice come before both.
    EXPECT_EQ(sorted(1), (Texts{"b", "d", "c", "a"}));
}

TEST(SortingTest, TheFirstColumnThatDiffersDecides)
{
    TableCells cells{{{"b", 1, "p"}, {"a", 1, "q"}, {"b", 2, "r"}, {"a", 10, "s"}, {"b", 1, "t"}}};
    std::vector<SortColumn> columns{{cells.headings[0]}, {cells.headings[1], Direction::descending}};
    // Both a rows come first, with 10 before 1. The rows p and t tie in both columns and keep
    // their order, although the second one descends.
    EXPECT_EQ(cells.texts_of(sorted_rows(cells, columns)->rows, 2), (Texts{"s", "q", "r", "p", "t"}));

    cells.table.resize(5000, cells.table[0]);
    // Works by being alive during the call below.
    Interrupting user;
    // An interrupted sort gives no value at all, unlike an incomplete one, which still gives rows.
    EXPECT_FALSE(sorted_rows(cells, columns));
}
