#include "grid/rules/filtering.hpp"

#include "grid/table_cells.hpp"

using namespace grid;

TEST(FilteringTest, KeepsTheRowsThatMatch)
{
    const Texts words{"Árbol", "casa\1icon", "Cosa", "dedo", ""};
    const Texts numbers{"5", "7", "10", "10,000001", "10,0001", ""};
    const Texts dates{"31/12/2023", "01/01/2024", "01/02/2024"};
    const Texts codes{"01.01", "10.1", "1.010"};
    const Texts hours{"9:30", "09:30:00", "168:00", "8"};
    const Texts notes{"hoy", "28/09/2017 15:26", "15 días", "uno|dos"};
    const Texts moments{"pendiente", "02/02/2031 23:59", "03/02/2031 10:00", "03/02/2031", ""};
    struct Case {
        Texts column;
        std::string operator_name, value;
        std::vector<int> kept;
    };
    for (const Case& each : std::vector<Case>{
             {words, "=", "árbol|DEDO", {0, 3}},
             {words, "=", "c*|dedo", {1, 2, 3}},
             {words, "<>", "CASA", {0, 2, 3, 4}},
             {words, "<>", "c*|dedo", {0, 4}},
             {words, ">", "casa", {2, 3}},
             {words, "rango", "b d", {1, 2}},
             {words, "rango", "b | d", {1, 2}},
             {words, "Contiene", "SA", {1, 2}},
             {words, "Contiene", "?a", {}},
             {words, "Contiene", "á* o *do", {0, 3}},
             {{"viga de acero", "viga"}, "Contiene", "de ac", {0}},
             {words, "Vacío", "", {4}},
             {words, "Tiene datos", "", {0, 1, 2, 3}},
             {words, "Parecido", "casa", {}},
             {numbers, "=", "10", {2, 3}},
             {numbers, "=", "5|7", {0, 1}},
             {numbers, "<>", "10", {0, 1, 4, 5}},
             {numbers, "<>", "5|10", {1, 4, 5}},
             {numbers, "<=", "7", {0, 1, 5}},
             {numbers, "Rango", "5 10", {0, 1, 2}},
             {numbers, "Rango", "10", {2, 3, 4}},
             {numbers, "Rango", "5|7|10", {0, 1, 2}},
             {dates, "<", "1/2/24", {0, 1}},
             {dates, ">=", "010124", {1, 2}},
             {dates, "=", "2|2024", {1}}, // which together would be another day
             {dates, "<>", "febrero 2024", {0, 1}},
             {codes, "=", "01.01", {0}},
             {codes, "=", "1.010", {2}},
             {hours, "=", "9:30", {0, 1}},
             {hours, ">", "9", {0, 1, 2}},
             {notes, "=", "15 días|uno|dos|hoy", {0, 2, 3}},
             {notes, "<>", "hoy", {1, 2, 3}},
             {moments, "=", "03/02/2031", {2, 3}},
             {moments, "=", "3/2/2031 10:00|PEND*", {0, 2}},
             {moments, "<>", "03/02/2031", {0, 1, 4}},
             {moments, ">", "02/02/2031", {2, 3}},
             {moments, "<=", "02/02/2031", {1}},
             {moments, "Rango", "02/02/2031 23:59 03/02/2031 9:00", {1, 3}},
         })
    {
        TableCells cells = TableCells::column(each.column);
        std::vector<int> kept;
        for (ViewRow row : FilterColumn::read(cells, cells.headings[0], {})
                               ->rows_matching({each.operator_name, each.value}))
            kept.push_back(row.value);
        EXPECT_EQ(kept, each.kept) << each.operator_name << " " << each.value;
    }
}

TEST(FilteringTest, WhatStandsInTheColumnIsNoPattern)
{
    const Texts texts{"Adoquín 8*25", "Adoquín 80*25", "!Revisar", "uno|dos", "uno", "teja"};
    for (const auto& [operator_name, value, kept] : std::vector<std::tuple<std::string, std::string, Texts>>{
             {"=", "adoquín 8*25", {"Adoquín 8*25"}},
             {"=", "!Revisar", {"!Revisar"}},
             {"=", "!Revisar|Adoquín 8*25", {"Adoquín 8*25", "!Revisar"}},
             {"=", "uno|dos", {"uno|dos"}},
             {"<>", "uno|dos", {"Adoquín 8*25", "Adoquín 80*25", "!Revisar", "uno", "teja"}},
             {"=", "8*25|ado*", {"Adoquín 8*25", "Adoquín 80*25"}},
             {"=", "!uno", {"Adoquín 8*25", "Adoquín 80*25", "!Revisar", "uno|dos", "teja"}},
             {"Contiene", "8*2", {"Adoquín 8*25"}},
             {"Contiene", "t*a", {"teja"}},
         })
    {
        TableCells cells = TableCells::column(texts);
        const std::optional<FilterColumn> read = FilterColumn::read(cells, cells.headings[0], {});
        EXPECT_EQ(cells.texts_of(read->rows_matching({operator_name, value})), kept)
            << operator_name << " " << value;
    }

    TableCells cells = TableCells::column(texts);
    const std::vector<Filter> filters{{cells.headings[0], {"=", "Adoquín 8*25"}}};
    EXPECT_EQ(cells.texts_of(*rows_passing(cells, filters), 0), Texts{"Adoquín 8*25"});
    cells.table[0][0] = "Adoquín 825";
    EXPECT_EQ(cells.texts_of(*rows_passing(cells, filters), 0), Texts{}) << "it does not become a pattern";
}

TEST(FilteringTest, WhatIsOfferedShowsItsRows)
{
    core::Cvar length{12.5, 2};
    length.set_unit("m");
    TableCells cells{{{length, "01/02/2024 9:30", "9:30", "1.10", "pendiente"},
                      {3, "01/02/2024", "168:00:05", "1.100", "28/09/2017 15:26:10"},
                      {3, "sin fecha", "", "110", ""}}};
    for (const Column& column : cells.headings) {
        std::optional<FilterColumn> read = FilterColumn::read(cells, column, {});
        for (const CountedValue& value : read->values()) {
            EXPECT_GE(std::ssize(read->rows_matching({"=", value.text})), value.rows) << value.text;
            Texts spellings = value.other_spellings;
            spellings.push_back(value.text);
            const FilterSetting chosen{"=", value.text, std::make_shared<Condition>(spellings)};
            EXPECT_EQ(std::ssize(read->rows_matching(chosen)), value.rows) << value.text;
        }
    }
}

TEST(FilteringTest, CountsTheValuesThatOtherFiltersLeave)
{
    TableCells cells{{{1.7, "b", "9"},
                      {1.2, "B", "10"},
                      {1.7, "a", "11"},
                      {0.0, "?", "12"},
                      {-3.0, "c", "13"},
                      {8.0, "d", "2"}}};
    std::vector<Filter> others{{cells.headings[2], {">", "8"}}};
    EXPECT_EQ(FilterColumn::read(cells, cells.headings[0], others)->values(),
              (std::vector<CountedValue>{{"", 1}, {"-3", 1}, {"1,2", 1}, {"1,7", 2}}));
    EXPECT_EQ(FilterColumn::read(cells, cells.headings[1], others)->values(),
              (std::vector<CountedValue>{{"a", 1}, {"B", 2}, {"c", 1}}));

    others.push_back({cells.headings[1], {"=", "b*"}});
    EXPECT_EQ(cells.texts_of(*rows_passing(cells, others), 1), (Texts{"b", "B"}));
}

TEST(FilteringTest, AFilterHidesTheSameRowsBesideAnother)
{
    TableCells cells{{{"10", "x"}, {"9", "x"}, {"A1", "y"}}};
    Filter codes{cells.headings[0], {">=", "9"}}, groups{cells.headings[1], {"=", "x"}};
    for (const std::vector<Filter>& filters : {std::vector{codes, groups}, std::vector{groups, codes}})
        EXPECT_EQ(cells.texts_of(*rows_passing(cells, filters), 0), Texts{"9"});
}
