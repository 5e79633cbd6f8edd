#include "core/dates/date_pattern.hpp"
#include "core/files/file.hpp"
#include "core/files/standard_folders.hpp"
#include "grid/exports/macro.hpp"
#include "grid/exports/texts.hpp"
#include "grid/exports/workbook.hpp"
#include "grid/exports/workbook_value.hpp"

#include "exchange/workbook/read_workbook.hpp"
#include "grid/table_cells.hpp"

#include <thread>

using namespace grid;

namespace {

TableCells awkward_cells()
{
    TableCells cells{{{"a|b\\\"\1icon", "oculto", "1,5(#INT#)\b2"}, {"c\r\n¶\t(#STRING#)", "oculto", 7}}};
    cells.headings[0].caption = "Año|mes";
    cells.headings[0].group = "Obra";
    cells.headings[1].width = 0;
    cells.headings[2].width = 80;
    return cells;
}

} // namespace

TEST(ExportTextsTest, NoCellBreaksOutOfItsField)
{
    TableCells cells = awkward_cells();
    ExportTable table{cells};
    EXPECT_EQ(script_declaration(table),
              "var campos=\"1|80|¶Año'mes|C|¶a'b\\\\'|0|1,5(#INT#)\b2|0|¶c'''\t(#STRING#)|0|7|2|¶\";");
    EXPECT_EQ(plain_separated_text(table), "Año/mes|C|\r\na/b\\\"|1,5(#INT#)\b2|\r\nc  ¶\t(#STRING#)|7|\r\n");
    EXPECT_EQ(separated_text(table, '\t', Captions::without), "a/b\\\"\t1,5\t2\t\r\nc  ¶ \t7\t\r\n");
    table.has_groups = true;
    table.rows = {ViewRow{0}};
    EXPECT_EQ(separated_text(table, '|', Captions::with), "Obra|||\r\nAño/mes|C|C|\r\na/b\\\"|1,5|2|\r\n");
}

TEST(ExportTextsTest, ThePatternOfItsDatesIsNobodyElses)
{
    TableCells cells{{{core::Cvar{}}}};
    core::Cvar& date = cells.table[0][0];
    date.set_date(20240315);
    {
        core::DatePatternScope pattern{"aaaa/mm/dd"};
        EXPECT_EQ(separated_text(ExportTable{cells}, '|', Captions::without), "2024/03/15|\r\n");
        std::jthread{[&] { EXPECT_EQ(date.format(), "15/03/2024"); }};
    }
    EXPECT_EQ(date.format(), "15/03/2024");
}

TEST(ExportMacroTest, WritesTheTextInTheOldCodePageAndMissesTheScriptHost)
{
    OwnInstallation installation;
    EXPECT_EQ(hand_to_spreadsheet_macro("ñ€|\r\n", 1), -1);
    EXPECT_NE(core::last_error().message.find("wscript"), std::string::npos);
    EXPECT_EQ(platform::read_file(core::temp_path("defecto.txt")), "\xF1\x80|\r\n");
}

TEST(WorkbookValueTest, RecognisesNumbersAndDates)
{
    struct Case {
        std::string text;
        decltype(WorkbookValue::value) value;
        std::string format = {};
        CellAlignment alignment = CellAlignment::by_value;
    };
    for (const Case& each : std::vector<Case>{
             {"-1.234,50", -1234.5, "#,###0.00"},
             {"1.234", 1234, "#,##0"},
             {"12.345.678.901", 12345678901.0, "#,##0"},
             {"1234", "1234"},
             {"1234", 1234, "0", CellAlignment::right},
             {"0", 0, "0", CellAlignment::right},
             {"0012", "0012", "", CellAlignment::right},
             {"0,00", 0.0, "#,###0.00"},
             {"12,5%", 0.125, "#,###0.0 %", CellAlignment::left},
             {"12%", "12%"},
             {"12%", 0.12, "0 %", CellAlignment::right},
             {"1,5", "1,5", "", CellAlignment::centre},
             {"15/03/2023", 45000.0, "M/D/YY"},
             {"15/03/2023 10:00", "15/03/2023 10:00"},
             {"01.02", "01.02"},
             {"1,5(#string#)", "1,5"},
             {"Pedido (#12) urgente", "Pedido (#12) urgente"},
             {"Pedido (#12#)", "Pedido (#12#)"},
             {"0012(#INT#)", 12, "#,##0"},
             {"12,25 m(#DOUBLE#)", 12.25, "#,###0.00"},
             {"nada(#DOUBLE#)", {}},
             {"12%(#PERCENT#)", 0.12, "#,###0. %"},
         })
    {
        WorkbookValue written = workbook_value(each.text, each.alignment);
        EXPECT_EQ(written.value, each.value) << each.text;
        EXPECT_EQ(written.number_format, each.format) << each.text;
    }
}

TEST(GridWorkbookTest, AnotherProgramReadsIt)
{
    OwnInstallation installation;
    core::set_no_window_mode(true); // or it would be opened
    TableCells cells{{{"Año 5 €", "1.234,5\b12,5%", "15/03/2023"}, {std::string(400, 'm'), 2000, ""}}};
    cells.headings[1].group = "Obra";
    ExportTable table{cells};
    table.has_groups = true;
    ASSERT_EQ(core::file_write(core::temp_path("defecto1.xls"), "earlier"), 0);
    ASSERT_EQ(export_grid_workbook(table), 0);
    ASSERT_EQ(export_grid_workbook(table), 0);
    core::set_no_window_mode(false);
    EXPECT_EQ(platform::read_file(core::temp_path("defecto1.xls")), "earlier");

    std::string found = read_workbook("cells", core::temp_path("defecto2.xls"));
    for (std::string_view part :
         {"4 x 4, widths {0: 15000, 1: ", "C1 'Obra\\n'", "C2 'B\\n' General", " 700 1 4\n", "A3 'Año 5 €'",
          "B3 1234.5 #,###0.0 ", "C3 0.125 #,###0.0 %", "D3 45000.0 m/d/yy", "B4 2000.0 #,##0 "})
        EXPECT_NE(found.find(part), found.npos) << part << " in\n" << found;
    EXPECT_EQ(read_workbook("heights", core::temp_path("defecto2.xls")), "510 510 255 3570\n");
}

TEST(GridWorkbookTest, NumbersStayNumbersAndCodesTexts)
{
    OwnInstallation installation;
    TableCells cells{{{7, 0, 0.125, "0012", 1, "1250", "1.100"},
                      {7, 0, 0.125, "1200", 1, "nada", "12,5"},
                      {7, 0, 0.125, "1200", 1, "1,5", "01.02"}}};
    cells.headings[4].items.texts = {"No", "Sí"};
    std::string path = core::temp_path("cifras.xls");
    ASSERT_EQ(write_workbook(ExportTable{cells}, path), 0);
    std::string found = read_workbook("cells", path);
    for (std::string_view part : {"A2 7.0 #,##0 ", "B2 0.0 #,##0 ", "C2 0.125 #,###0.000 ", "D2 '0012' ",
                                  "E2 'Sí' ", "F2 1250.0 0 ", "G2 '1.100' ", "G3 12.5 ", "G4 '01.02' "})
        EXPECT_NE(found.find(part), found.npos) << part << " in\n" << found;
}

TEST(GridWorkbookTest, LeavesNoFileWhenItCannotFinish)
{
    OwnInstallation installation;
    TableCells cells = awkward_cells();
    ExportTable table{cells};
    table.rows.resize(65536);
    EXPECT_EQ(export_grid_workbook(table), -1);
    table.rows.resize(2);
    Interrupting user;
    EXPECT_EQ(export_grid_workbook(table), export_interrupted);
    EXPECT_FALSE(core::file_exists(core::temp_path("defecto.xls")));
}
