#include "report/report_fixture.hpp"

#include <thread>

namespace report {

using Pages = ReportTest;
using PagesThreads = ReportTest;

const std::string three_pages =
    "for (var i = 0; i < 3; i++) { p.campo('p' + p.pag); p.linea(); p.pagina(); }";

TEST_F(Pages, HoldTheirRowsBetweenAHeaderAndAFooterThatKnowsTheTotal)
{
    const Texts texts = printed(R"(
        function paginicia() { p.campo("Cabecera"); p.linea("v10"); }
        function pagtermina() { p.campo("Hoja " + p.pag + " de " + (pagtotal)); p.linea("v10"); }
        for (var i = 1; i <= 60; i++) { p.campo("r" + i); p.linea("v10"); })");
    ASSERT_EQ(texts.size(), 3u);
    EXPECT_TRUE(texts[0].ends_with("r25 Hoja 1 de 3")) << texts[0];
    EXPECT_EQ(texts[2], "Cabecera r51 r52 r53 r54 r55 r56 r57 r58 r59 r60 Hoja 3 de 3");
    EXPECT_EQ(shell("qpdf --check " + pdf).status, 0);
}

TEST_F(Pages, AreNumberedAndLimitedAsDeclared)
{
    EXPECT_EQ(printed(three_pages), (Texts{"p1", "p2", "p3"}));
    EXPECT_EQ(printed(three_pages, "var pagpri=2, pagact=10;"), (Texts{"p9", "p10", "p11"}));
    EXPECT_EQ(printed("const pagpri = 2, pagact = 10, p = impresor();"
                      "p.campo(p.pag + ' de ' + (pagtotal)); p.linea();"),
              Texts{"9 de 1"});
    EXPECT_EQ(printed(three_pages, "var pagult=2;"), (Texts{"p1", "p2"}));
    EXPECT_EQ(pages, 3);
}

TEST_F(Pages, HaveColumnsWithOneFooterOrWithOneEach)
{
    const std::string body = R"(
        function pagtermina() { p.campo("pie" + p.cabpie_modo + ":" + Math.round(p.xx)); p.linea(); }
        for (var i = 0; i < 2; i++) { p.linea(); p.campo(p.col + ":" + Math.round(p.x1)); p.linea(); p.pagina(); })";
    EXPECT_EQ(printed("var p = impresor('', 2, 10);" + body), Texts{"1:20 2:115 pie3:180"});
    EXPECT_EQ(printed("var p = impresor('', 2, 10, 1);" + body), Texts{"1:20 pie2:85 2:115 pie2:85"});
}

TEST_F(Pages, HoldWhatAScriptPutOnThem)
{
    const std::pair<const char*, Texts> cases[] = {
        {"p.campo('Cliente'); var s = p.subtabla('-1 20ah2'); s.campo('Concepto'); s.campo('12,50'); "
         "s.linea(); p.linea();",
         {"Cliente Concepto 12,50"}},
        {"p.campo('Portada'); p.linea('', 1); p.pagina(); p.campo('Uno'); p.linea();", {"Portada", "Uno"}},
        {"try { p.grafico('no.png'); p.linea(); } catch (e) { limpia_error(); } p.campo('sigue'); p.linea();",
         {"sigue"}},
        {"p = impresor('', 2, 6, 1); p.campo('a'); p.linea(); p.pagina(); p.campo('b'); p.linea();"
         "function paginicia() { p.campo(p.col); p.linea('v10'); p.campo(Math.round(p.y)); p.linea(); }",
         {"1 20 a 2 20 b"}},
        {"p = impresor('', 2, 6, 1); p.campo('a'); p.linea(); p.pagina(); p.campo('b'); p.linea();"
         "function paginicia() { p.campo('Obra'); p.campo('Fecha'); p.linea(); }"
         "function pagtermina() { p.campo('Pie'); p.linea(); }",
         {"Obra Fecha a Pie Obra Fecha b Pie"}},
    };
    for (const auto& [script, pages] : cases)
        EXPECT_EQ(printed(script), pages) << script;
}

TEST_F(Pages, EndWithTheirFooterWhenTheScriptLeaves)
{
    EXPECT_EQ(printed("function pagtermina() { p.campo('pie'); p.linea(); } p.campo('a'); p.linea(); "
                      "salir(); p.campo('b'); p.linea();"),
              Texts{"a pie"});
}

TEST_F(Pages, MakeProgressWithWhatIsHigherThanAColumn)
{
    EXPECT_EQ(printed(R"(function paginicia() { p.linea("v250"); } p.campo("a\r\nb", "lv90"); p.linea();)"),
              (Texts{"a", "b"}));
    EXPECT_EQ(printed(R"(p.grafico("<ICO>!00BAR1", "v900"); p.campo("a"); p.linea();)"), Texts{"a"});
}

TEST_F(Pages, AFailureLeavesTheOlderFile)
{
    const std::pair<const char*, const char*> cases[] = {
        {"p.campo('a', 'w5');", "Modificador incorrecto (w5)"},
        {"p.grafico('none.png'); p.linea();", "none.png"},
        {"for (var t = p;;) t = t.subtabla('-1');", "Demasiadas subtablas"},
        {"p.rectangulo('x10y10');", "No se ha definido el ancho del rectángulo"},
        {"function paginicia() { p.linea('v400'); } p.linea();", "no dejan sitio"},
        {"function pagtermina() { if (p.cabpie_modo == 3) error('tarde'); } p.linea();", "tarde"},
    };
    home.write("out.pdf", "older");
    for (const auto& [script, message] : cases) {
        const std::string error = run(1041, script);
        EXPECT_NE(error.find(message), error.npos) << script << error;
        EXPECT_EQ(home.read("out.pdf"), "older") << script;
    }
    EXPECT_EQ(run(1041, three_pages + "salir(5);"), "");
    EXPECT_EQ(home.read("out.pdf"), "older");
    EXPECT_TRUE(run(7, "").starts_with("!Impresor: Destino desconocido"));
    EXPECT_TRUE(run(1041, three_pages, "PDFfilsalida='';").starts_with("!Proceso cancelado"));
}

TEST_F(PagesThreads, EachReportWritesItsOwnFile)
{
    auto file = [&](int number) { return home / (std::to_string(number) + ".pdf"); };
    {
        std::vector<std::jthread> threads;
        for (int number = 0; number < 8; ++number)
            threads.emplace_back([&, number] {
                EXPECT_EQ(run_report_script("var p = impresor(); p.campo('n' + n); p.linea();",
                                            core::text_printf("var destino=1041, n=%d, PDFfilsalida='%s';",
                                                              number, file(number))),
                          0);
            });
    }
    for (int number = 0; number < 8; ++number)
        EXPECT_EQ(pages_of(file(number)), Texts{"n" + std::to_string(number)});
}

} // namespace report
