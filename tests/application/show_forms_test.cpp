#include "shell.hpp"
#include "temporary_folder.hpp"

namespace {

const std::string show = TOOLS_FOLDER "/show";

TEST(ShowForm, PlaysAScriptAndListsTheForm)
{
    TemporaryFolder folder;
    auto run = [&](const std::string& steps) {
        return shell(show + " form " + folder.write("form", "1 11:Em1,,,20 12:Ek") +
                     " --size 100x60 --options Om0c --script " + folder.write("steps", steps));
    };
    const ShellResult result = run("type año\nkey tab\ntype secreto\n");
    EXPECT_EQ(result.status, 0);
    for (const char* part :
         {R"({"event":1297,"id":11,"value":"AÑO"})", R"({"window":"show","title":""})",
          R"({"id":11,"parent":1,"type":"E","rect":[2,2,96,21],"text":"AÑO","shown":true,)",
          R"("show_contenido":"11:E:AÑO|")"})
        EXPECT_NE(result.output.find(part), std::string::npos) << part << " in " << result.output;
    EXPECT_EQ(result.output.find("secreto"), std::string::npos);

    for (const char* step : {"click 99", "key hyper", "drag 11 1", "choose x", "dance"})
        EXPECT_EQ(run(step).status, 1) << step;
    EXPECT_EQ(shell("DISPLAY= " + show + " form " + folder / "form" + " --display 2>/dev/null").status, 1);
}

TEST(ShowForm, ShowsTheExample)
{
    const ShellResult result =
        shell("cd examples/form && " + show +
              " form order.form --size 580x250 --table 100 lines.tsv --script steps.txt");
    EXPECT_EQ(result.status, 0);
    for (const char* part : {R"({"event":1297,"id":21,"value":"Colegio de Miralbueno"})",
                             R"({"event":1297,"id":22,"value":1})", R"({"view":100,"rows":[0,1,2,3,4]})"})
        EXPECT_NE(result.output.find(part), std::string::npos) << part << " in " << result.output;
}

// The same picture as without a screen, a dead key, the clipboard, and a text through an editor page.
TEST(ShowForm, WorksOnARealScreen)
{
    TemporaryFolder folder;
    EXPECT_EQ(shell("tests/application/on_a_screen.sh " + show + " " + folder.path).output,
              R"({"event":1297,"id":10,"value":"á'"}
{"event":1297,"id":20,"value":"á'"}
{"event":1297,"id":20,"value":"<b>á'<\/b>"}
)");
}

} // namespace
