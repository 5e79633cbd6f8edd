#include "core/files/file_stream.hpp"
#include "core/files/standard_folders.hpp"
#include "report/report_fixture.hpp"

namespace report {

class FileDevices : public ReportTest {
protected:
    std::string written(int destination, const std::string& script, const std::string& name)
    {
        EXPECT_EQ(run(destination, script), "");
        return platform::read_file(core::temp_path(name)).value_or("(missing)");
    }
};

TEST_F(FileDevices, DelimitedValuesKeepTheirColumns)
{
    EXPECT_EQ(
        written(
            3,
            R"(p.campo("año"); p.campo("a;b"); p.campo('"x;y"'); p.campo('"5 cm'); p.campo("dropped"); p.tabla("-1 -1 -1 -1"); p.linea();
                            p.campo("one\r\ntwo"); p.linea();)",
            "defecto.csv"),
        ";a\xF1o;\"a;b\";\"x;y\";\"\"\"5 cm\"\r\n;one;two\r\n");
}

TEST_F(FileDevices, PlainTextPadsAndContinuesItsColumns)
{
    core::state_set_int("imprime", "txtxls", 0);
    EXPECT_EQ(written(3, R"(p.tabla("10 10"); p.campo("abcdef"); p.campo(123); p.linea();)", "defecto.txt"),
              " abcd    123\r\n ef         \r\n");
}

TEST_F(FileDevices, AScriptErrorLeavesTheOlderFileAndALockedOneIsPassedOver)
{
    written(3, "p.campo('older'); p.linea();", "defecto.csv");
    EXPECT_NE(run(3, "p.campo('newer'); p.linea(); nothing();"), "");
    core::Cfil reader;
    ASSERT_EQ(reader.open_update(core::temp_path("defecto.csv")), 0);
    EXPECT_EQ(written(3, "p.campo('next'); p.linea();", "defecto1.csv"), ";next\r\n");
    reader.close();
    EXPECT_EQ(platform::read_file(core::temp_path("defecto.csv")), ";older\r\n");
}

TEST_F(FileDevices, HtmlBeginsATableForAnotherNumberOfCells)
{
    std::string html = written(
        5,
        R"(p.tabla("10 30"); p.campo("<b>ñΩ"); p.campo(2); p.linea(); var t = p.subtabla("10"); t.campo("in"); t.linea(); p.linea();)",
        "defecto.htm");
    std::erase_if(html, [](char character) { return character < ' ' && character > 0; });
    const std::string table = R"(<TABLE BORDER="1" WIDTH="100%" CELLPADDING="0" CELLSPACING="0">)";
    EXPECT_EQ(html, "<HTML DIR=\"LTR\"><HEAD></HEAD><BODY>" + table +
                        "<TR><TD WIDTH=\"25%\"><b>\xF1&#937;</TD><TD WIDTH=\"75%\">2</TD></TR></TABLE>" +
                        table + "<TR><TD WIDTH=\"100%\">" + table +
                        "<TR><TD WIDTH=\"100%\">in</TD></TR></TABLE></TD></TR></TABLE></BODY></HTML>");
}

TEST_F(FileDevices, RtfHasOneHeaderAndEscapesPlainValues)
{
    const std::string rtf = written(4, R"(function paginicia() { p.campo("Cabecera"); p.linea(); }
        p.campo("a{b}\\ñ", "l#FF0000"); p.linea(); p.pagina(); p.campo("{\\rtf1\\b año}"); p.linea();)",
                                    "defecto.rtf");
    EXPECT_EQ(rtf.find("Cabecera"), rtf.rfind("Cabecera"));
    for (const char* part :
         {"{\\header", "{\\cf10 a\\{b\\}\\\\\\'f1\\cell}", "\\page\\par", "{\\rtf1\\b a\\'f1o}"})
        EXPECT_NE(rtf.find(part), rtf.npos) << part << rtf;
    EXPECT_NE(shell("unrtf --text " + core::temp_path("defecto.rtf")).output.find("a{b}"), std::string::npos);
}

} // namespace report
