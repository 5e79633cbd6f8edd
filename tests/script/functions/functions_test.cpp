#include "core/dates/date.hpp"
#include "script/functions/functions.hpp"
#include "script/script_fixture.hpp"
#include "script/services.hpp"

#include <sys/stat.h>

namespace script {

namespace {

using BuiltIn = ScriptTest;

// The values of several expressions, separated by "|".
std::string all(const std::string& expressions)
{
    return "[" + expressions + "].join('|')";
}

// The build compares those of one subject.
TEST(BuiltInNames, AreTakenOnce)
{
    EXPECT_TRUE(core::has_no_twins(built_in_functions(),
                                   [](const Function& a, const Function& b) { return has_same_key(a, b); }));
}

TEST_F(BuiltIn, Dates)
{
    expect_outcomes({
        {all("hoy, fecano * 10000 + fecmes * 100 + fecdia - hoy, horaactual < 240000"),
         std::to_string(core::date_today_cached()) + "|0|true"},
        {all("hora(90500), hora(90500, 'hh:mm:ss')"), "9:05|09:05:00"},
        {all("horas(80000, 170000), horas(220000, 20000, 20230131, 20230201), horas(80000, 93000, 20230131, "
             "20230131)"),
         "9|4|1.5"},
        {all("fecha('15/3/23'), fecha(20230315), fecha(20230315, 'mm-aaaa'), fecha(32, 1, 2023), "
             "fecha(null)"),
         "20230315|15/03/2023|03-2023|20230201|"},
        {all("fecha(new Date(2023, 2, 15, 23, 59)), fecha(new Date(1960, 0, 1), 'aaaa'), fecha(new "
             "Date(NaN))"),
         "15/03/2023|1960|"},
        {all("fechavalida('28/2/2023'), fechavalida('30/2/2023'), fechavalida('nada')"), "1|0|0"},
        {all("fechahora('15/03/2023 12:00'), fechahora(45000), datefecha(45000), datehora(45000.5)"),
         "45000.5|20230315|20230315|120000"},
        {all("fecdia(20230315), fecmes(20230315), fecano(20230315), fecsemdia(20230315), "
             "fecmesdias(20240201)"),
         "15|3|2023|2|29"},
        {all("fecdianombre(0), fecmesnombre(12)"), "Lunes|Diciembre"},
        {all("fecdias(20230130, 20230202), fecdias(20230130, 20230202, 20230215), fecagrega(20230228, 0, 1)"),
         "4|2|20230331"},
        {"horas(1, 2, 3.5, 4)", "!1 Error\r\nhoras:…"},
    });
}

TEST_F(BuiltIn, NumbersAndTexts)
{
    expect_outcomes({
        {all("separadorMil, separadorDec, letra(21.5, 2, 1), letra(200)"),
         ".|,|VEINTIUNO CON CINCO|DOSCIENTAS"},
        {all("formato(0), formato(0.000001), formato(0, 2, 1), formato(1234.5), formato('1.234,56', 1)"),
         "||0,00|1.234,5|1.234,6"},
        {all("a2d('1.234,5'), e2d('1.5x'), a2l('1.234'), d2a(1234.5), d2e(1234.5, 2), l2a(1234), l2e(1234)"),
         "1234.5|1.5|1234|1.235|1234.50|1.234|1234"},
        {all("(12345.5).toLocaleString(), new Date(2024, 4, 3).toLocaleDateString()"), "12.345,5|3/5/2024"},
        {all("red(2.345, 2), red(15, -1), red(null, 2)"), "2.35|15|0"},
        {"red('1', 2)", "!1 Error\r\nred:…"},
        {all("lensincmp('Árbol', 'arbol'), lensincmp('a', 'B'), strreg('casa', 'c* y *a'), strreg('casa', "
             "'x*')"),
         "0|-1|1|0"},
        {"strjustifica('una excavadora', 10)", "una exca-\r\nvadora"},
        {all(R"(rtf2tex('{\\rtf1 a{\\b b}}'), lc('Obra'), T('Obra'))"), "ab|Obra|Obra"},
        {all("win2dos('ñ'), dos2win('¤'), dos2win('ñ', -1), win2dos('ñ', 0), utf8TOascii('Ã±')"),
         "¤|ñ|¤|ñ|ñ"},
        {all("rgb(300, -5, 128), rgb(1), xrgb(255), xrgb(1, 2, 171)"), "8388863|65793|FFFFFF|0102AB"},
        {all("creaGUID != creaGUID, inter(), inter('a'), inter(1, 2, 'a')"), "true|0|0|0"},
        {"var c = cronometro; c.INICIA; espera(20, 1); " +
             all("c.Final >= 20, c.tiempo(0, 0).length, c.tiempo(1).length"),
         "true|5|12"},
    });
}

TEST_F(BuiltIn, TheInstallation)
{
    core::state_store().set("estado_lenguaje", "espanol");
    const std::string user = core::user_name(), computer = core::computer_name();
    expect_outcomes({
        {all("publico, director('a.b', 'c'), informes('a'), temporal('a', 'txt')"),
         home.path + "|" + home / "a.c|" + home / "Informes/a|" + home / "Temporales/" + user + "/a.txt"},
        {all("filcamino('/a/b/', 'c', 'd'), filcamino('/a/b.txt', 'c')"), "/a/b/c.d|/a/c"},
        {"dircrea(publico('x/y'))", "0"},
        {all("version, programa, lenguaje, inileeclave('estado_lenguaje'), excel_desactivado"),
         "3.0001.000020|obras|espanol|espanol|0"},
        {all("winusername, wincomputername, winusernameEx(2), winusernameEx"),
         user + "|" + computer + "|" + computer + "\\" + user + "|"},
    });
    EXPECT_TRUE(platform::file_status(home / "x/y"));
}

TEST_F(BuiltIn, OtherPrograms)
{
    chmod(home.write("three", "#!/bin/sh\nexit 3\n").c_str(), 0700);
    const std::string path = std::getenv("PATH");
    setenv("PATH", home.path.c_str(), 1); // so that nothing opens on a real desktop
    expect_outcomes({
        {all("winejecuta(publico('three'), '', 1), winejecuta(publico('three'), '', 1, 0), "
             "winejecuta('/none', '')"),
         "3|0|-1"},
        {all("windatos('a.none', 1), windatosimp('a.none'), notepad('a.txt')"), "-1|-1|-1"},
        {"winejecuta(publico('three'), '', 'not shown')", "0"},
        {"winejecuta('/none', '', 'falta %d')", "!2 falta %d\r\n…"},
        {"windatos('a.none', 'falta')", "!2 falta\r\n…"},
    });
    chmod(home.write("lp", "#!/bin/sh\n[ -f \"$3\" ] && echo \"$3\" >\"$3.printed\"\n").c_str(), 0700);
    expect_outcomes({{"windatosimp(publico('three'))", "0"}, {"windatosimp('a.none') + erro", "-1print: 1"}});
    EXPECT_EQ(home.read("three.printed"), home / "three\n");
    setenv("PATH", path.c_str(), 1);
}

TEST_F(BuiltIn, TraceMailAndPreview)
{
    std::string seen;
    const auto before = core::set_trace_output([&](std::string_view text) { seen += text; });
    rtf_services() = {
        [&](std::string_view file) { return file == "none" ? core::error_text("unread") + 2 : -3; },
        [&](std::string_view rtf, std::string_view pdf, bool open, int flag) {
            seen += core::text_printf("%s>%s %d %d", rtf, pdf, open ? 1 : 0, flag);
            return 0;
        }};
    expect_outcomes({
        {"prin('%d'); prinl('a'); pon_direccion_correo('a@b;c@d'); pon_asunto_correo('x'); rtf2pdf('r', 'p', "
         "1, 4)",
         ""},
        {"impdiartf('closed with Escape')", ""},
        {"impdiartf('none')", "!2 unread…"},
    });
    EXPECT_EQ(seen, "%da\r\nr>p 0 4");
    EXPECT_EQ(next_mail().recipients, "a@b;c@d");
    rtf_services() = {};
    core::set_trace_output(before);
}

} // namespace

} // namespace script
