#include "core/files/little_endian.hpp"
#include "exchange/compressed_bytes.hpp"
#include "script/files/container.hpp"
#include "script/files/parameters.hpp"
#include "script/files/script_files.hpp"
#include "script/script_fixture.hpp"

namespace script {

namespace {

using ScriptFiles = ScriptTest;
using namespace std::string_literals;

std::string compressed(std::string_view text)
{
    std::string bytes;
    EXPECT_EQ(exchange::compress_bytes(text, bytes), 0);
    return bytes;
}

std::string container(const std::string& header, const std::string& body, std::uint32_t more_length = 0)
{
    std::string bytes = "\xDA\xFA";
    core::append_little_endian(bytes, static_cast<std::uint32_t>(header.size()) + more_length);
    return bytes + header + body;
}

TEST_F(ScriptFiles, IncludesRunInsideTheRun)
{
    home.write("obra/lib.xjs", "function doble(n) { return 2 * n } incluir('sub/inner')");
    home.write("obra/sub/inner.xjs", "incluir('leaf')");
    home.write("obra/sub/leaf.xjs", "var made = {name: 'a\xF1o'}; made");
    home.write("Informes/common.xjs", R"({\rtf1 versionPDF\par})");
    home.write("obra/circle.xjs", "levels++; incluir('circle')");
    home.write("obra/leaves.xjs", "salir()");
    home.write("obra/broken.xjs", "\nnada");
    home.write("obra/later.xjs", "\nfunction later() { nada }");
    const std::string packed =
        container(compressed("20140421"), compressed("'a\xF1o' // " + std::string(300, 'x')));
    home.write("obra/packed.xjs", packed);
    home.write("obra/terminated.xjs", container("20140421\0"s, "versionPDF\0"s));
    home.write("obra/cut.xjs", packed.substr(0, packed.size() - 4));
    expect_outcomes(
        {
            {"(incluir('lib.js') === made) + made.name + doble(incluir('common'))", "trueaño4"},
            {"incluir('packed')", "año"},
            {"incluir('terminated')", "2"},
            {"incluir('cut')", "!2 pk:…"},
            {"incluir('missing')", "!2 …"},
            {"var levels = 0; incluir('circle')",
             "!2 Función incluir con referencias circulares (circle)\r\n…"},
            {"var levels = 0; try { incluir('circle') } catch (e) { limpia_error() } levels + "
             "incluir('packed')",
             "17año"},
            {"try { incluir('leaves') } finally { error('went on') }", ""},
            {"incluir('broken')",
             "!1 ReferenceError\r\nnada is not defined\r\n\"nada\"\r\nLínea:1 Carácter:0\r\n"
             "\"incluir('broken')\"\r\nLínea:0 Carácter:7"},
            {"incluir('later'); later()", "!1 ReferenceError\r\nnada is not defined\r\n\"function later() { "
                                          "nada }\"\r\nLínea:1 Carácter:19 (later.xjs)"},
        },
        home / "obra/main.xjs");
}

TEST_F(ScriptFiles, NamesBecomePaths)
{
    home.write("obra/lib.xjs", "");
    EXPECT_EQ(resolve_script_path(home / "obra", "lib"), home / "obra/lib.xjs");
    EXPECT_EQ(resolve_script_path(home / "obra", "other.js"), home / "Informes/other.xjs");
    EXPECT_EQ(resolve_script_path({}, "Informes(x1)"), home / "Informes/x1");
    EXPECT_EQ(resolve_script_path({}, R"(publico( "a\\b.js" ))"), home / "a/b.js");
    EXPECT_EQ(resolve_script_path({}, "publico(x1"), "");
}

TEST_F(ScriptFiles, TheUsersParametersComeBeforeTheSharedOnes)
{
    const std::string user = core::user_name();
    home.write("Informes/lista.xjs", "\nvar n = 1; //// N\nn");
    EXPECT_EQ(outcome_of("incluir('lista')"), "1");
    home.write("Parametros/_pglobales_/lista__pglobales_.pjs", "var n = 2; ////");
    EXPECT_EQ(outcome_of("incluir('lista')"), "2");
    home.write("Parametros/" + user + "/lista_" + user + ".pjs", "var n = 3; ////");
    EXPECT_EQ(outcome_of("incluir('lista')"), "3");

    core::state_store().set("panolap_namepar", "0");
    EXPECT_EQ(find_parameter_file(ParameterFile::shared, "/a/lista.xjs", ParameterWindow::olap),
              home / "Parametros/_pglobales_/lista.pjs");
}

TEST(Parameters, ReplaceTheValuesOfMarkedLines)
{
    const struct {
        std::string script, parameters, merged;
        int result = 0;
    } cases[] = {
        {"\nvar n = 1; //// N [[Número]]\r\n", " var N = 4; ////\r\nvar n = 5; //// N\r\n",
         "\nvar n =5; //// N [[Número]]\r\n"},
        {"\nvar x //// C", "var x = v ////", "\nvar x=v //// C"},
        {"\nvar x //// C", "var x //// a=b", "\nvar x //// C"},
        {"\nvar x=1 //// N", "var x //// N", "\nvar x=1 //// N"},
        {"\nvar x=1; //// N", "var x=; //// N", "\nvar x=1; //// N"},
        {"\nVAR x=\t////\nvar x=////\nvar x=1", "var x=2////\nvar z=3////\nvar x=9",
         "\nVAR x=\t////\nvar x=2////\nvar x=1"},
        {"var x = 1 ////\n", "var x = 2 ////", "var x = 1 ////\n"},
        {"\nvar a=1////\nvar b //// =\nvar c=1////", "var a=2////\nvar b=2////\nvar c=2////",
         "\nvar a=2////\nvar b //// =\nvar c=1////", -1},
    };
    for (auto [script, parameters, merged, result] : cases) {
        EXPECT_EQ(set_script_variables(script, parameters), result) << merged;
        EXPECT_EQ(script, merged);
    }
}

TEST(Container, GivesItsScriptOrSaysWhatIsWrong)
{
    const struct {
        std::string bytes;
        int result;
        std::string outcome; // the script, or the end of the error
    } cases[] = {
        {"", 0, ""},
        {"plain", 1, "plain"},
        {"\xEA\xFA"
         "20011031\0\xDB\xFBscript"s,
         0, "script"},
        {"\xEA\xFA" + compressed("20011031") + "\xDB\xFB" + compressed("script"), 0, "script"},
        {"\xEA\xFA"
         "20011031\xDB",
         -1, "(f2)"},
        {container("20011031", "script"), -1, "(c)"},
        {container("20140421", "", 1), -1, "(f2)"},
        {container("20140421", "script", 0x80000000), -1, "(f2)"},
        {"\xDA\xFA\x01", -1, "(f2)"},
    };
    for (auto [bytes, result, outcome] : cases) {
        ASSERT_EQ(read_certified_container(bytes), result) << outcome;
        EXPECT_TRUE(result < 0 ? core::last_error().message.ends_with(outcome) : bytes == outcome) << outcome;
    }
}

} // namespace

} // namespace script
