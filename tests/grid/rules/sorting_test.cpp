#include "grid/rules/sorting.hpp"

#include "core/temporarily.hpp"
#include "core/text/number_separators.hpp"
#include "grid/rules/text_kind.hpp"
#include "grid/table_cells.hpp"

using namespace grid;

TEST(TextKindTest, FollowsCharactersAndAlignment)
{
    using enum TextKind;
    struct Case {
        std::string cell;
        TextKind so_far, kind;
        CellAlignment alignment = CellAlignment::by_value;
    };
    for (const Case& each : std::vector<Case>{
             {"-1.234,5", number, number},
             {"12\1icon", number, number},
             {"\1icon", number, text},
             {"12-3", number, text},
             {"1,2,3", number, text},
             {"1,2,3", number, number, CellAlignment::right},
             {"12", number, text, CellAlignment::left},
             {"12%", number, number, CellAlignment::centre},
             {"15/03/2023", number, date},
             {"15/3", number, text},
             {"", date, date},
             {"12", date, text},
             {"9:30", number, text},
             {"15/03/2023 09:30:00", number, date_and_time},
             {"12", text, text},
         })
        EXPECT_EQ(text_kind(each.cell, each.so_far, each.alignment), each.kind) << each.cell;
    core::Temporarily separators{core::number_separators, {"’", ',', ';'}};
    EXPECT_EQ(text_kind("1’234,5", number), number);
}

TEST(SortingTest, OrdersAColumnByItsKind)
{
    for (const auto& [before, after] : std::vector<std::pair<Texts, Texts>>{
             {{"10", "9", "15", "-1,5", "1.000"}, {"-1,5", "9", "10", "15", "1.000"}},
             {{"10", "9", "15", "x"}, {"10", "15", "9", "x"}},
             {{"01/02/2024", "15/01/2024", "31/12/2023"}, {"31/12/2023", "15/01/2024", "01/02/2024"}},
             {{"01/02/2024 10:00", "01/02/2024 9:00", "15/01/2024 23:00"},
              {"15/01/2024 23:00", "01/02/2024 9:00", "01/02/2024 10:00"}},
             {{"Ω", "ñu", "Oso", "ÁRBOL", "nuez", "arbol", "Árbol"},
              {"ÁRBOL", "arbol", "Árbol", "nuez", "ñu", "Oso", "Ω"}},
             {{"?", "2", "1"}, {"1", "2", "?"}},
         })
    {
        TableCells cells = TableCells::column(before);
        std::optional<SortedRows> sorted = sorted_rows(cells, std::vector<SortColumn>{{cells.headings[0]}});
        EXPECT_EQ(cells.texts_of(sorted->rows), after);
        EXPECT_EQ(sorted->complete, before[0] != "?");
        EXPECT_EQ(cells.requests, std::ssize(before));
    }
}

TEST(SortingTest, TheFirstColumnThatDiffersDecides)
{
    TableCells cells{{{"b", 1, "p"}, {"a", 1, "q"}, {"b", 2, "r"}, {"a", 10, "s"}, {"b", 1, "t"}}};
    std::vector<SortColumn> columns{{cells.headings[0]}, {cells.headings[1], Direction::descending}};
    EXPECT_EQ(cells.texts_of(sorted_rows(cells, columns)->rows, 2), (Texts{"s", "q", "r", "p", "t"}));

    cells.table.resize(5000, cells.table[0]);
    Interrupting user;
    EXPECT_FALSE(sorted_rows(cells, columns));
}
