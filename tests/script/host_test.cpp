#include "script/script_fixture.hpp"

#include <thread>

namespace script {

namespace {

using Host = ScriptTest;

TEST_F(Host, TheFirstEndWins)
{
    expect_outcomes({
        {"try { salir() } catch (e) { error('caught') } finally { error('finally') }", ""},
        {"salir(0); error('after')", ""},
        {"salir('3'); error('after')", ""},
        {"salir(3); 'goes on'", "goes on"},
        {"salir(3); error('refused')", ""},
        {"try { [1].sort.call([1, 2], function () { error('100%d') }) } finally { erro_limpia() }",
         "!3 100%d"},
        {"t = 5", "!2 Utilice la función T(\"\") para traducción de rótulos en xjs a otros idiomas.\n"
                  "O utilice la sintaxis:  var t=valor;\r\n\"t = 5\"\r\nLínea:0 Carácter:0"},
        {"try { T() } catch (e) {} 1", "!2 Utilice…"},
        {"try { T() } catch (e) { limpia_error() } erro_limpia(); erro + 'cleared'", "cleared"},
        {"try { DEBUG2 } catch (e) { e.description }", "errorx"},
    });
}

TEST_F(Host, ErrorsQuoteTheUsersOwnLine)
{
    expect_outcomes({
        {"1;\r\n  hoy; hoy; nada ",
         "!1 ReferenceError\r\nnada is not defined\r\n\"hoy; hoy; nada\"\r\nLínea:1 Carácter:12"},
        {"hoy;\nhoy + ;",
         "!1 SyntaxError\r\nexpected expression, got ';'\r\n\"hoy + ;\"\r\nLínea:1 Carácter:6"},
        {"hoy; fecdias(1)", "!1 Error\r\nfecdias: Número o tipo de argumentos incorrecto\r\n\"hoy; "
                            "fecdias(1)\"\r\nLínea:0 Carácter:12"},
        {"\n\nthrow 'mal'", "!1 mal\r\n\"throw 'mal'\"\r\nLínea:2 Carácter:0"},
        {"throw undefined", "!1 uncaught exception: undefined…"},
        {"\neval('\\n\\nnada')",
         "!1 ReferenceError\r\nnada is not defined\r\n\"eval('\\n\\nnada')\"\r\nLínea:1 Carácter:0"},
        {"function f() { f() } f()", "!1 InternalError\r\ntoo much recursion…"},
        {std::string(100'000, '[').append("hoy"), "!1 …"},
        {"var rows = []; for (var i = 0; i < 1e6; i++) rows.push({i: i, a: [i]}); rows.length", "1000000"},
    });
}

TEST_F(Host, TheOwnerReachesTheScriptsGlobals)
{
    Corbex host;
    ASSERT_EQ(host.create_script_engine(), 0);
    EXPECT_EQ(host.parse_code("var a;\nvar b;\nvar = ;"), -102);
    ASSERT_EQ(host.parse_code("var tit = 'Obras', informe = 7, unset;"), 0);
    ASSERT_EQ(host.run_script_text("function pie() { return fecano(20230315) } function rota() { nada }\n"
                                   "write(1234); writeline(); writeline('ñ'); salir",
                                   "a.xjs"),
              0);
    EXPECT_EQ(host.titles, std::vector<std::string>{"Obras (7)"});
    EXPECT_TRUE(host.has_variable("unset"));
    EXPECT_FALSE(host.has_variable("hoy"));

    EXPECT_EQ(host.call_function("pie"), 0); // also after `salir`
    EXPECT_EQ(host.run_script_text(""), 0);
    EXPECT_EQ(host.result.to_int(), 2023);
    EXPECT_EQ(host.call_function("rota"), -1);

    EXPECT_EQ(host.finish(), 0);
    EXPECT_EQ(home.read("Temporales/" + core::user_name() + "/presenta.txt"), "1.234\r\nñ\r\n");
}

TEST_F(Host, TheOwnerReachesWhatIsThere)
{
    Corbex host;
    ASSERT_EQ(host.create_script_engine(), 0);
    ASSERT_EQ(host.run_script_text("let a = 3; const pie = () => a; if (!a) { function cabecera() {} }"), 0);
    ASSERT_EQ(host.run_script_text("nada; const tarde = 1"), -1);
    EXPECT_EQ(host.get_variable("a").to_int(), 3);
    EXPECT_FALSE(host.has_variable("tarde"));
    EXPECT_EQ(host.call_function("cabecera"), 0);
    EXPECT_EQ(host.call_function("pie"), 0);
    EXPECT_EQ(host.result.to_int(), 3);
}

TEST_F(Host, CalculatesAnExpression)
{
    double number = 0;
    EXPECT_EQ(evaluate_number("var a = 3.5\nred(a / 3, 2)", number), 0);
    EXPECT_EQ(number, 1.17);
    EXPECT_EQ(evaluate_number("3 +", number), -1);
}

TEST(HostThreads, EachHasItsOwnErrors)
{
    std::vector<std::jthread> threads;
    for (int number = 0; number < 8; ++number)
        threads.emplace_back([own = std::to_string(number)] {
            for (int i = 0; i < 10; ++i)
                expect_outcomes({{"versionPDF; error('of " + own + "')", "!3 of " + own},
                                 {"function f() { f() } f()", "!1 InternalError…"}});
        });
}

} // namespace

} // namespace script
