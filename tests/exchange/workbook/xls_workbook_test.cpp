/*
 * These tests write old-style Excel files and check them from outside: most save a workbook and
 * let a separate Python reader tell what it finds, as cells, values or kinds of record. Others
 * look at the layers below, which are the compound file that wraps the stream, the records with
 * their continuations, and the manager that numbers formats. Many of the inputs sit right at a
 * limit of the format, so changing a length or the order of the cases can lose what a test is for.
 */
#include "exchange/workbook/xls_workbook.hpp"

#include "core/error_record.hpp"
#include "exchange/workbook/compound_file.hpp"
#include "exchange/workbook/read_workbook.hpp"
#include "temporary_folder.hpp"

namespace exchange {

namespace {

// The folder is gone when this returns, so each call saves and reads afresh; "what" chooses the
// kind of answer.
std::string saved(const XlsWorkbook& workbook, const std::string& what)
{
    TemporaryFolder folder;
    EXPECT_EQ(workbook.save_as(folder / "a.xls"), 0) << core::last_error().message;
    return read_workbook(what, folder / "a.xls");
}

} // namespace

TEST(CompoundFileTest, HoldsStreamsOfAnySize)
{
    TemporaryFolder folder;
    // Small sectors, plain ones, and more than the header can list.
    for (std::size_t size : {1, 64, 4095, 4096, 109 * 128 * 512 - 1024, 109 * 128 * 512, 20'000'000}) {
        std::string content(size, ' ');
        // The marks fall at other offsets in the next 512 bytes: the first such block has them at
        // 0, 61 and so on to 488, the second begins with 549, which is its offset 37. Neighbouring
        // blocks that were swapped or lost would therefore show.
        for (std::size_t i = 0; i < size; i += 61)
            content[i] = static_cast<char>(i / 61);
        std::string path = folder.write("a.xls", compound_file("Workbook", content));
        // EXPECT_TRUE keeps a failure from printing megabytes.
        EXPECT_TRUE(read_workbook("stream", path) == content) << size;
    }
}

TEST(XlsRecordsTest, LongDataGoesOnInContinuations)
{
    XlsRecords records;
    records.add(XlsRecord::number_format, std::string(8224, 'a'));
    // A record holds at most 8224 bytes, 0x2020, hence the two \x20 of each length. The b's fill
    // theirs, so the 8225 c's all go into continuations: 8224 in one and the last in another.
    records.add(XlsRecord::number_format, std::string(8224, 'b'), std::string(8225, 'c'));
    std::string expected = "\x1E\x04\x20\x20" + std::string(8224, 'a');
    expected += "\x1E\x04\x20\x20" + std::string(8224, 'b');
    // The zero byte is added apart because inside a literal it would end the string.
    expected += "\x3C" + std::string(1, '\0') + "\x20\x20" + std::string(8224, 'c');
    expected += "\x3C" + std::string(1, '\0') + "\x01" + std::string(1, '\0') + "c";
    EXPECT_TRUE(records.bytes() == expected);
}

TEST(XlsWorkbookTest, KeepsValuesAndLooks)
{
    XlsWorkbook workbook;
    XlsFormatManager& formats = workbook.formats;
    for (const char* name : {"Courier", "Georgia", "Times"})
        formats.font_index({.name = name});
    std::uint16_t title = formats.xf_index({.font = formats.font_index({.name = "Verdana", .weight = 700}),
                                            .alignment = 0x18 + 2,
                                            .border_colours_and_pattern = 1 << 26,
                                            .fill_colours = 4});
    std::uint16_t amount = formats.xf_index({.number_format = formats.format_index("#,###0.00")});
    // The date format reads back in small letters, whereas the amount's comes back as it was
    // given.
    std::uint16_t date = formats.xf_index({.number_format = formats.format_index("M/D/YY")});

    XlsWorksheet& sheet = workbook.first_sheet();
    *sheet.cell(0, 0) = {.value = "Año 5 €", .format = title, .column_span = 2};
    *sheet.cell(1, 0) = {.value = 1234.5, .format = amount};
    *sheet.cell(1, 1) = {.value = 40000.0, .format = date};
    sheet.cell(2, 2)->value = "Año";
    sheet.set_column_width(1, 5000);
    workbook.add_sheet().cell(0, 0)->value = "Año";

    // The merged range leaves out its ends: rows 0 to 1 and columns 0 to 2 are the single row and
    // two columns of A1's span.
    EXPECT_EQ(saved(workbook, "cells"), R"(Sheet1: 3 x 3, widths {1: 5000}, merged [(0, 1, 0, 2)]
A1 'Año 5 €' General Verdana 700 2 4
A2 1234.5 #,###0.00 Arial 400 0 64
B2 40000.0 m/d/yy Arial 400 0 64
C3 'Año' General Arial 400 0 64
Sheet2: 1 x 1, widths {}, merged []
A1 'Año' General Arial 400 0 64
)");
}

TEST(XlsWorkbookTest, SharesFormats)
{
    XlsFormatManager formats;
    // The first format of our own gets 164 and the next 165, and asking again returns the number
    // already given. The looks below are shared likewise, and differ as soon as one field does.
    EXPECT_EQ(formats.format_index("#,###"), 164);
    EXPECT_EQ(formats.format_index("0.000"), 165);
    EXPECT_EQ(formats.format_index("#,###"), 164);
    EXPECT_EQ(formats.xf_index({.font = 1}), 21);
    EXPECT_EQ(formats.xf_index({.font = 1, .fill_colours = 4}), 22);
    EXPECT_EQ(formats.xf_index({.font = 1}), 21);
}

TEST(XlsWorkbookTest, KeepsNumbersExactlyInTheirShortestForm)
{
    struct Case {
        decltype(XlsCell::value) value;
        std::string record;
        std::string read;
    };
    // An int is short from -536870912 to 536870911, which is 30 bits with the sign. A double is
    // short when its low bits are zero, as in 12.5 or 4294967296.0. 99.99 is written in full
    // although the short form could hold it as 9999 hundredths, because a reader that multiplies
    // by 0.01 would get the 99.99000000000001 of the case after it.
    const std::vector<Case> cases{
        {-1, "short", "-1.0"},
        {536870911, "short", "536870911.0"},
        {536870912, "number", "536870912.0"},
        {-536870912, "short", "-536870912.0"},
        {-536870913, "number", "-536870913.0"},
        {3.0, "short", "3.0"},
        {12.5, "short", "12.5"},
        {1.234, "number", "1.234"},
        {99.99, "number", "99.99"},
        {9999 * 0.01, "number", "99.99000000000001"},
        {4294967296.0, "short", "4294967296.0"},
        {1e300, "number", "1e+300"},
    };
    XlsWorkbook workbook;
    std::string records;
    std::string values;
    for (std::size_t row = 0; row < cases.size(); ++row) {
        workbook.first_sheet().cell(row, 0)->value = cases[row].value;
        records += std::to_string(row) + " " + cases[row].record + "\n";
        values += cases[row].read + "\n";
    }
    EXPECT_EQ(saved(workbook, "index"), records);
    EXPECT_EQ(saved(workbook, "values"), values);
}

TEST(XlsWorkbookTest, KeepsTextsThatGoOnInTheNextRecord)
{
    struct Case {
        const char* character;
        int length;
    };
    XlsWorkbook workbook;
    std::string expected;
    int row = 0;
    // Each text begins where the one before ended, so the order matters. Of the first 8224 bytes,
    // 8 go to the table's counts and 3 to the text's length and flags, which leaves 8213. A later
    // record that starts with a text has room for 8221, and one that continues a text for 8223,
    // after a byte of flags. Letters of two bytes are not split, so 4110 of them leave one byte
    // over.
    for (const auto& [character, length] : std::vector<Case>{
             {"a", 8213},        // fills the first record
             {"b", 8221},        // the second
             {"c", 8221 + 8223}, // two more
             {"ж", 4110},        // all but one byte
             {"ш", 4110 + 4111}, // the same, twice
             {"d", 8216},        // leaves 5 bytes, too few to begin in
             {"ñ", 20},
             {"щ", 32767},
             {"e", 32767},
             {"f", 1},
             {"😀", 8000}, // of two units each, which stay together
         })
    {
        std::string text;
        for (int i = 0; i < length; ++i)
            text += character;
        workbook.first_sheet().cell(row++, 0)->value = text;
        expected += text + "\n";
    }
    EXPECT_TRUE(saved(workbook, "values") == expected);
}

TEST(XlsWorkbookTest, LeadsToEveryRow)
{
    XlsWorkbook workbook;
    EXPECT_EQ(saved(workbook, "index"), "0 blank\n");

    XlsWorksheet& sheet = workbook.first_sheet();
    std::string expected;
    // Rows are indexed in blocks of 32, so the 33rd needs a second block.
    for (int row = 0; row < 33; ++row) {
        int column = 0;
        for (decltype(XlsCell::value) value :
             {decltype(XlsCell::value){1}, {2}, {2.5}, {"x"}, {}, {1.234}, {3}})
            sheet.cell(row, column++)->value = value;
        // Seven values make six records: 1 and 2 share one, and 2.5 has its own although it is
        // short too.
        expected += std::to_string(row) + " shorts short text blank number short\n";
    }
    EXPECT_EQ(saved(workbook, "index"), expected);
}

TEST(XlsWorkbookTest, RefusesWhatASheetCannotHold)
{
    XlsWorkbook workbook;
    XlsWorksheet& sheet = workbook.first_sheet();
    EXPECT_EQ(sheet.cell(65536, 0), nullptr);
    EXPECT_EQ(sheet.cell(0, 256), nullptr);

    TemporaryFolder folder;
    folder.write("a.xls", "old");
    // One character more than the 32767 that fit in a cell.
    sheet.cell(1, 2)->value = std::string(32768, 'x');
    EXPECT_EQ(workbook.save_as(folder / "a.xls"), -1);
    EXPECT_EQ(core::last_error().message,
              "Fila 2, columna 3: el texto es demasiado largo para una hoja de cálculo");
    // The text is refused before the old file is touched. The message counts rows and columns from
    // 1, so cell(1, 2) is row 2, column 3.
    EXPECT_EQ(folder.read("a.xls"), "old");
}

} // namespace exchange
