#include "cube/documents.hpp"

#include "canvas/images/image_file.hpp"
#include "core/settings/state.hpp"
#include "cube/sales.hpp"
#include "full_disk.hpp"
#include "richtext/rtf.hpp"
#include "shell.hpp"
#include "temporary_folder.hpp"

namespace cube {
namespace {

struct CubeDocuments : testing::Test {
    TemporaryFolder folder;
    CubeSite site;

    CubeDocuments() { core::state_store().keep_in_memory(); }

    void fill_with(int towns, int years)
    {
        Ccubo definition = sales();
        for (int i = 0; i < std::max(towns, years); ++i)
            definition.rows.push_back({"Este", "c" + std::to_string(i % towns), i % years, 1234567.5});
        fill(site, definition);
        site.expand_all();
    }
};

bool holds(const std::string& text, std::string_view part)
{
    return text.find(part) != text.npos;
}

TEST_F(CubeDocuments, AreReadBackByOtherPrograms)
{
    fill(site);
    const Table table{site.view()};
    ASSERT_EQ(write_workbook(table, folder / "a.xls"), 0);
    EXPECT_EQ(
        shell("/usr/bin/python3 -c 'import sys, xlrd; print(xlrd.open_workbook(sys.argv[1]).sheet_by_index(0)"
              ".row_values(3))' " +
              folder / "a.xls")
            .output,
        "['Norte', '', 1.5, 30.0, 31.5]\n");
    ASSERT_EQ(write_html_file(table, folder / "a b.htm", "JPEG"), 0);
    EXPECT_TRUE(holds(folder.read("a b.htm"), "<h3>Ventas &lt;b&gt; {y} más</h3>"));
    EXPECT_EQ(folder.read("a b.htm.jpg"), "JPEG");
    ASSERT_EQ(write_word_file(table, folder / "a.doc"), 0);
    const std::string text = richtext::rtf_to_text(folder.read("a.doc"));
    EXPECT_TRUE(text.starts_with("Ventas <b> {y} más") && holds(text, "31,50")) << text;
}

TEST_F(CubeDocuments, EveryPageHasTheHeadingsAndEveryNumberIsOnOne)
{
    fill_with(120, 12);
    ASSERT_EQ(print_table(Table{site.view()}, folder / "a.pdf"), 0);
    auto count = [&](const std::string& word) {
        return std::stoi(
            shell("pdftotext " + folder / "a.pdf" + " - | grep -oF '" + word + "' | wc -l").output);
    };
    EXPECT_GT(count("Ventas <b>"), 4);
    EXPECT_EQ(count("ciudad"), count("Ventas <b>"));
    EXPECT_EQ(count("1.234.567,50"), 2 * 120);
}

TEST_F(CubeDocuments, AMemoIsPrintedOnTheLineOfItsSums)
{
    Ccubo definition = sales();
    definition.rows[0][0] = "Sur\nlejano " + std::string(40'000, 'x');
    std::string words;
    for (int i = 0; i < 400; ++i)
        words += "palabra ";
    definition.rows[1][0] = words;
    fill(site, definition);
    ASSERT_EQ(print_table(Table{site.view()}, folder / "a.pdf"), 0);
    EXPECT_TRUE(holds(shell("pdftotext " + folder / "a.pdf" + " -").output, "Sur lejano"));
    EXPECT_EQ(shell("pdftotext " + folder / "a.pdf" + " - | grep -c palabra").output, "4\n");
}

TEST_F(CubeDocuments, LongNamesAreWrittenWholeOnPaper)
{
    Ccubo definition = sales();
    definition.rows[0][0] = definition.rows[0][1] =
        "Departamento de Administración, Finanzas, Logística y Contratación de Suministros de Cantabria";
    fill(site, definition);
    site.expand_all();
    ASSERT_EQ(print_table(Table{site.view()}, folder / "a.pdf"), 0);
    EXPECT_EQ(shell("pdftotext " + folder / "a.pdf" + " - | grep -c Cantabria").output, "2\n");
}

TEST_F(CubeDocuments, AWordFileKeepsInsideItsPaper)
{
    fill_with(1, 30);
    canvas::Bitmap chart{{2000, 100}};
    ASSERT_EQ(
        write_word_file(Table{site.view()}, folder / "a.doc", canvas::encode_image(chart, "jpg").value()), 0);
    const std::string text = folder.read("a.doc");
    EXPECT_TRUE(holds(text, "\\picwgoal14500\\pichgoal725 "));
    int widest = 0;
    for (std::size_t at = 0; (at = text.find("\\cellx", at)) != text.npos; ++at)
        widest = std::max(widest, std::atoi(text.c_str() + at + 6));
    EXPECT_GT(widest, 10000);
    EXPECT_LE(widest, 14500);
}

TEST_F(CubeDocuments, AFailureLeavesTheFileAsItWas)
{
    const std::string path = folder.write("a", "antes");
    fill_with(1, 300);
    const Table table{site.view()};
    EXPECT_EQ(write_workbook(table, path), -1);

    std::optional<FullDisk> full_disk{std::in_place};
    const std::vector results{write_word_file(table, path), write_html_file(table, path),
                              print_table(table, path), save_cube_file(site, path)};
    full_disk.reset();
    EXPECT_EQ(results, std::vector(4, -1));
    EXPECT_EQ(folder.read("a"), "antes");
}

} // namespace
} // namespace cube
