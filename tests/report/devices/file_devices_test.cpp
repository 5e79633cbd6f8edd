#include "core/files/file.hpp"
#include "core/files/file_stream.hpp"
#include "core/files/standard_folders.hpp"
#include "report/report_fixture.hpp"

#include <sys/resource.h>

#include <csignal>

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

TEST_F(FileDevices, PythonReadsTheValuesBack)
{
    written(
        3,
        R"(["año €", "a;b", '"', '"5" cm', '12" x', '"x;""y"', ";", "", 1.5].forEach(v => p.campo(v)); p.linea();)",
        "defecto.csv");
    const std::string reader =
        home.write("read.py", "import csv, sys\n"
                              "for row in csv.reader(open(sys.argv[1], encoding='cp1252', newline=''), "
                              "delimiter=';', strict=True):\n"
                              "    print('|'.join(row))");
    EXPECT_EQ(shell("python3 -X utf8 " + reader + " " + core::temp_path("defecto.csv")).output,
              "|año €|a;b|\"|\"5\" cm|12\" x|x;\"y|;||1,5\n");
}

TEST_F(FileDevices, NothingOfAReportIsLeftOutOfItsValues)
{
    EXPECT_EQ(
        written(
            3,
            R"(p.campo("Total"); var t = p.subtabla("-1 -1"); t.campo("21%"); t.campo(1234.5); t.linea(); p.linea();
                            p.campo("{\\rtf1\\b nota}"); p.campo(new Date(2026, 2, 31)); p.linea();)",
            "defecto.csv"),
        ";Total;21%;;1.234,5\r\n;nota;31/03/2026\r\n");
    EXPECT_EQ(written(3, "p.campo('año? Łódź'); p.linea();", "defecto.csv"), "\xEF\xBB\xBF;año? Łódź\r\n");
    EXPECT_EQ(written(5, "p.grafico('obra.png'); p.linea();", "defecto.htm").find("obra"), std::string::npos);
}

TEST_F(FileDevices, ADiskThatFillsIsAnErrorAndLeavesTheOlderFile)
{
    const std::pair<int, std::string> files[] = {{1041, pdf},
                                                 {3, core::temp_path("defecto.csv")},
                                                 {4, core::temp_path("defecto.rtf")},
                                                 {5, core::temp_path("defecto.htm")}};
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    const rlimit full_disk{100, usual.rlim_max};
    signal(SIGXFSZ, SIG_IGN);
    for (const auto& [destination, path] : files)
        for (const char* rows : {"var n = 20;", "var n = 1500;"}) { // it shows at the end, or on the way
            ASSERT_EQ(core::file_write(path, "older"), 0);
            setrlimit(RLIMIT_FSIZE, &full_disk);
            const std::string error =
                run(destination, "while (n--) { p.campo(Array(9).join('partida ')); p.linea(); }", rows);
            setrlimit(RLIMIT_FSIZE, &usual);
            EXPECT_NE(error.find(path), error.npos) << rows << error;
            EXPECT_EQ(platform::read_file(path), "older") << rows << path;
        }
    EXPECT_EQ(shell("find " + home.path + " -type f -size 100c").output, "");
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

TEST_F(FileDevices, WhatAnotherProgramHasOpenIsTakenLast)
{
    const std::string script = "p.campo('offer'); p.linea();";
    ASSERT_EQ(core::file_write(core::temp_path(".~lock.defecto.csv#"), ""), 0);
    EXPECT_EQ(written(3, script, "defecto1.csv"), ";offer\r\n");
    for (int number = 1; number < 100; ++number)
        ASSERT_EQ(core::file_write(core::temp_path(core::text_printf(".~lock.defecto%d.csv#", number)), ""),
                  0);
    EXPECT_EQ(written(3, script, "defecto.csv"), ";offer\r\n");
}

TEST_F(FileDevices, ARowThatIsKeptWithTheNextMayBeTheLast)
{
    const std::string script = "p.campo('last'); p.linea(1);";
    for (const auto& [destination, name] :
         {std::pair{3, "defecto.csv"}, {4, "defecto.rtf"}, {5, "defecto.htm"}})
        EXPECT_NE(written(destination, script, name).find("last"), std::string::npos) << name;
    EXPECT_EQ(printed(script), Texts{"last"});
    EXPECT_EQ(printed("p.campo('first'); p.linea();" + script), Texts{"first last"});
}

TEST_F(FileDevices, HtmlBeginsATableForAnotherNumberOfCells)
{
    std::string html = written(
        5,
        R"(p.tabla("45 -1"); p.campo("<b>ñΩ"); p.campo(2); p.linea(); var t = p.subtabla("10"); t.campo("in"); t.linea(); p.linea();)",
        "defecto.htm");
    std::erase_if(html, [](char character) { return character < ' ' && character > 0; });
    const std::string table = R"(<TABLE BORDER="1" WIDTH="100%" CELLPADDING="0" CELLSPACING="0">)";
    EXPECT_EQ(html, "<HTML DIR=\"LTR\"><HEAD></HEAD><BODY>" + table +
                        "<TR><TD WIDTH=\"25%\"><b>&#241;&#937;</TD><TD WIDTH=\"75%\">2</TD></TR></TABLE>" +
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
         {"{\\header", "{\\cf10 a\\{b\\}\\\\\\'f1\\cell}", "\\page\\par", "\\b a\\'f1o\\cell}"})
        EXPECT_NE(rtf.find(part), rtf.npos) << part << rtf;
    EXPECT_NE(shell("unrtf --text " + core::temp_path("defecto.rtf")).output.find("a{b}"), std::string::npos);
}

TEST_F(FileDevices, RtfHasTheGroundAndDirectionOfACell)
{
    const std::string rtf =
        written(4, R"(p.campo("a", "e#0000FF"); p.campo("b", "la90av2"); p.campo(1, "la-90");
        p.campo("largo", "la90"); p.linea();)",
                "defecto.rtf");
    for (const char* part :
         {"\\clcbpat13", "\\clvertalt\\cltxbtlr", "{b\\cell}", "\\clvertalb\\cltxtbrl", "{1\\cell}"})
        EXPECT_NE(rtf.find(part), rtf.npos) << part << rtf;
    EXPECT_EQ(rtf.find("largo"), rtf.npos) << "its row is too low";
    EXPECT_EQ(rtf.find("{\\header"), rtf.npos) << "an empty header takes room";
}

TEST_F(FileDevices, RtfLosesNothingInAWordProcessor)
{
    std::string rtf = written(4, R"(function pagtermina() { p.campo("Hoja " + p.pag); p.linea(); }
        p.tabla("30 20"); var t = p.subtabla("10"); t.campo("in"); t.linea(); p.campo("a\r\nb\r\nc", "mv1"); p.linea();
        t = p.subtabla("10"); t.campo("{\\rtf1\\pard\\pagebb rich\\\\pard\\page on}"); t.linea(); p.linea();
        p.campo("{\\rtf1\\trowd\\cellx900\\intbl cell\\cell\\row}");
        p.campo("{\\rtf1\\trowd\\cellx567\\cellx2268\\intbl a\\cell\\intbl wide\\cell\\row}"); p.linea();
        p.hor(10, -20, "b#FF0000"); p.campo(Array(200).join("x\r\n")); p.linea();
        t = p.subtabla("-1 30"); t.campo("no room"); t.linea(); p.linea();
        p.tabla("190 -1"); p.campo("wide"); p.campo("no room"); p.linea();)",
                              "defecto.rtf");
    std::erase_if(rtf, [](char character) { return character < ' '; });
    for (const char* part :
         {R"(\itap2{in\nestcell}{\*\nesttableprops\trowd\trftsWidth3\trrh)", R"(\cellx566\nestrow})",
          R"(\cellx2834{\row})",                        // the outer row is defined again
          R"({\sa0 a\par\sb0 b\par\sb0 \sa58 c\cell})", // margins count once
          R"(\itap2\plain\f1\fs24 cell\nestcell{\*\nesttableprops\trowd\cellx900\nestrow})",
          R"(\trowd\cellx283\cellx1133\nestrow)", // not beyond its cell
          R"(\intbl\itap2{\pard\intbl\itap2\plain\f1\fs24 rich\\pard\line on\nestcell})", R"(\trkeep\trrh)",
          R"(\trwWidth1702\cellx1702\nestrow})", R"(\cellx10829)", // a row has cells, from left to right
          R"(\clbrdrt\brdrs\brdrw1\brdrcf10 )", "Hoja 1"})
        EXPECT_NE(rtf.find(part), rtf.npos) << part << rtf;
}

TEST_F(FileDevices, RtfBreaksPagesWhereTheReportDoes)
{
    std::string rtf = written(4, R"(p.pagina();
        for (var i = 0; i < 2; i++) { var t = p.subtabla("10"); t.campo("slip"); t.linea(); p.linea(); p.pagina(); })",
                              "defecto.rtf");
    std::erase_if(rtf, [](char character) { return character < ' '; });
    const std::size_t first = rtf.find("\\page\\par");
    ASSERT_NE(first, rtf.npos);
    EXPECT_EQ(rtf.rfind("\\page\\par"), first) << "no empty pages";
    EXPECT_TRUE(rtf.substr(first).starts_with("\\page\\par\\par}{\\trowd"))
        << "an inner table would take the break away";
}

TEST_F(FileDevices, RtfKeepsARowInOnePieceOnlyWhereAPageHoldsIt)
{
    const std::string margins =
        R"(function paginicia() { p.linea("v40"); } function pagtermina() { p.linea("v40"); })";
    for (const auto& [height, is_kept] : {std::pair{190, true}, {196, false}, {216, false}}) {
        const std::string row = core::text_printf("p.campo(\"x\", \"v%d\"); p.linea();", height);
        const std::string rtf = written(4, margins + row, "defecto.rtf");
        const std::size_t cell = rtf.find("{x\\cell}");
        EXPECT_EQ(rtf.substr(rtf.rfind("\\trowd", cell), 40).find("\\trkeep") != rtf.npos, is_kept) << height;
    }
}

} // namespace report
