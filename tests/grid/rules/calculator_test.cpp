#include "grid/rules/calculator.hpp"

#include "grid/rules/shortcuts.hpp"
#include "grid/rules/totals.hpp"
#include "grid/table_cells.hpp"

using namespace grid;

namespace {

int run(TableCells& cells, std::string_view entry, const CalculatorHabits& habits = grid_calculator)
{
    Formula formula{entry};
    return calculate(cells, Position{0}, formula, formula.rows_from(ViewRow{1}, cells), habits);
}

TableCells three_columns()
{
    TableCells cells{{{1, 0, 5}, {2, 0, 6}, {3, 0, 7}, {4, 0, 8}}};
    cells.headings[1].width = 0;
    return cells;
}

} // namespace

TEST(CalculatorTest, WorksOnARunOfRows)
{
    for (const auto& [entry, after] : std::vector<std::pair<std::string, Texts>>{
             {"+10", {"1", "12", "3", "4"}},
             {" * 1000,25 2", {"1", "2000,5", "3000,75", "4"}},
             {"=a1*i 10", {"1", "12", "21", "32"}},
             {"=a+1 0", {"1", "3", "3", "4"}},
             {"\"n \"+a 2", {"1", "n 2", "n 3", "4"}},
             {"=a1 * 10", {"1", "60", "3", "4"}},
             {"=A1 * A + I 2", {"1", "14", "24", "4"}},
             {"=a max 3", {"1", "3", "3", "4"}},
         })
    {
        TableCells cells = three_columns();
        EXPECT_EQ(run(cells, entry), 0) << core::last_error().message;
        EXPECT_EQ(cells.texts(), after) << entry;
    }
    TableCells cells = three_columns();
    EXPECT_EQ(run(cells, "*1000", sheet_calculator), 0);
    EXPECT_EQ(cells.texts()[1], "2.000");
}

TEST(CalculatorTest, AChoiceIsWrittenByItsText)
{
    for (const auto& [entry, after] : std::vector<std::pair<std::string, Texts>>{
             {"=\"usado\" 2", {"0", "1", "1"}},
             {"=\"2\" 2", {"0", "3", "3"}}, // is the text of the last choice
             {"=\"1\" 2", {"0", "1", "1"}},
             {"=\"\"+a1 2", {"0", "2", "-1"}},
             {"=a1 2", {"0", "2", "-1"}},
             {"=\"Perdido\" 2", {"0", "0", "0"}},
             {"=\"7\" 2", {"0", "0", "0"}},
             {"=if(i==3;\"Perdido\";\"Usado\") 2", {"0", "0", "0"}},
         })
    {
        TableCells cells{{{"0", "0"}, {"0", "2"}, {"0", "-1"}}};
        cells.headings[0].items.texts = {"Nuevo", "Usado", "Roto", "2"};
        EXPECT_EQ(run(cells, entry), after[1] == "0" ? -1 : 0) << entry;
        EXPECT_EQ(cells.texts(), after) << entry;
    }
}

TEST(CalculatorTest, WhatIsNoFormulaChangesNothing)
{
    for (std::string_view entry : {"=a x a1", "=a1 : 3", "=importe*2", "=iva 2", "=a1 m", "=a*", "+7 3"}) {
        TableCells cells = three_columns();
        cells.table[3][0] = "31/12/2026";
        const Texts before = cells.texts();
        EXPECT_EQ(run(cells, entry), -1) << entry;
        EXPECT_EQ(cells.texts(), before) << entry;
    }
}

TEST(CalculatorTest, AnErrorEndsTheRunAndARefusalDoesNot)
{
    TableCells cells = three_columns();
    EXPECT_EQ(run(cells, "a_1 3"), -1);
    EXPECT_TRUE(core::last_error().message.starts_with("Fuera de límites (-6) (a_1)"))
        << core::last_error().message;
    EXPECT_EQ(run(cells, "a2 3"), -1);

    cells.refused = "13";
    EXPECT_EQ(run(cells, "+10 3"), -1);
    EXPECT_EQ(core::last_error().message, "No vale");
    EXPECT_EQ(cells.texts(), (Texts{"1", "12", "3", "14"}));
}

TEST(TotalsTest, AddsAllRowsAndTheSelectedOnes)
{
    TableCells cells{
        {{1.5, "1.000", 1.0, "2", "1.100"}, {2.0, "20", 1.0, "x", "1.10"}, {4.0, "3", 1.0, "2", "2"}}};
    cells.table[0][0].set_unit("m");
    cells.headings[0].group = "Obra";
    cells.headings[2].width = 0;
    auto totals = [&](Summands summands) {
        Texts lines;
        auto found = column_totals(cells, std::vector{ViewRow{2}, ViewRow{0}, ViewRow{3}}, summands,
                                   [](int, int) { return false; });
        for (const Total& total : *found) {
            if (total.is_numeric)
                lines.push_back(
                    core::text_printf("%s %g %g", total.caption, total.all_rows, total.selection));
        }
        return lines;
    };
    EXPECT_EQ(totals(Summands::values), (Texts{"Obra | A 7.5 5.5"}));
    EXPECT_EQ(totals(Summands::numeric_texts), (Texts{"Obra | A 7.5 5.5", "B 1023 1003"}));
}

TEST(ShortcutsTest, RepeatAndCountOn)
{
    TableCells cells = TableCells::column({"", "A009\1icon", "", "28/02/2023", ""});
    for (const auto& [row, entry, text] :
         std::vector<std::tuple<int, std::string, std::string>>{{0, ",", ","},
                                                                {1, "+", "+"},
                                                                {2, ",", "A009"},
                                                                {3, "+", "A010"},
                                                                {4, "+", "01/03/2023"},
                                                                {4, "+1", "+1"}})
        EXPECT_EQ(expand_shortcut(cells, ViewRow{row}, cells.headings[0], entry), text);
}
