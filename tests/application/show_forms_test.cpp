/*
 * Runs the show program on small form files, plays scripts of user steps on them and searches the
 * JSON it prints. Two tests run it twice: the first run arranges the columns, its stored state is
 * cut out of the output, and the second run gets that state as options and must find the columns
 * where the user left them. The last test needs a real screen.
 */
#include "core/text/text_printf.hpp"
#include "shell.hpp"
#include "temporary_folder.hpp"

namespace {

const std::string show = TOOLS_FOLDER "/show";

TEST(ShowForm, PlaysAScriptAndListsTheForm)
{
    TemporaryFolder folder;
    // Both files are written anew on each call, so every run starts from the same form.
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
    // What is typed into the second field must not appear anywhere in the output.
    EXPECT_EQ(result.output.find("secreto"), std::string::npos);

    // A step that is unknown, incomplete or aimed at a missing control has to fail the run, or a
    // faulty script would pass unnoticed.
    for (const char* step : {"click 99", "key hyper", "drag 11 1", "choose x", "dance"})
        EXPECT_EQ(run(step).status, 1) << step;
    // The option is misspelt on purpose: it must be named in the message, not ignored.
    const ShellResult misspelt = shell(show + " form " + folder / "form" + " --sice 400x200");
    EXPECT_EQ(misspelt.status, 1);
    EXPECT_NE(misspelt.output.find("form takes no --sice"), std::string::npos) << misspelt.output;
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

TEST(ShowForm, FillsAGridWhoseColumnsComeBackInANewProcess)
{
    TemporaryFolder folder;
    folder.write("form", "1 50:HM1H1I100\n1 100:VCAMo50H1O4\n100 a,1 b,1 c,1");
    folder.write("rows", "x\ty\tz\n");
    auto run = [&](const std::string& steps, const std::string& options = {}) {
        folder.write("steps", steps);
        return shell("cd " + folder.path + "; " + show +
                     " form form --size 304x200 --table 100 rows --script steps" + options)
            .output;
    };
    const std::string first = run("drag 50 250 5 10 5\nwait 1000\ndrag 50 100 5 40 5");
    std::string stored;
    for (std::string key : {"venH_show.50.", "venH_pos.show.50.", "venH_ajs.show.50."}) {
        // The search finds the opening quote of the key. Past the key there are two quotes, a
        // colon and the opening quote of the value, hence 4; the value runs up to the next quote.
        const std::size_t start = first.find('"' + key + '"') + key.size() + 4;
        stored += " --state '" + key + "=" + first.substr(start, first.find('"', start) - start) + "'";
    }
    // The first heading is now the third column, and 40 pixels wide.
    constexpr std::string_view edit = "middle-click 100.3 %d 8\nkey end\ntype %d\nkey tab\n";
    // Column c now comes first and is 40 pixels wide, so a click at 30 falls in c and one at 50 in
    // a. That makes z1 and x2, while the cells are still listed in the order of the file.
    const std::string steps = core::text_printf(edit, 30, 1) + core::text_printf(edit, 50, 2);
    EXPECT_NE(run(steps, stored).find(R"({"view":100,"rows":[0]}
{"table":100,"cells":[["x2","y","z1"]]})"),
              std::string::npos)
        << stored;
}

TEST(ShowForm, FillsASheetWhoseColumnsComeBackInANewProcess)
{
    TemporaryFolder folder;
    folder.write("form", "1 100:Xm1\n100 a,10 b,10");
    folder.write("rows", "x\ty\n");
    // The first drag puts b before a, and the second widens b from about 84 to 250 pixels. The
    // click at 200 in the other script therefore falls in b and changes y to y1.
    folder.write("arrange", "drag 100 120 5 40 5\nwait 1000\ndrag 100 84 5 250 5");
    folder.write("edit", "click 100 200 26\ntype 1\nkey pageup");
    const std::string command =
        "cd " + folder.path + "; " + show + " form form --size 400x200 --table 100 rows --script ";
    const std::string first = shell(command + "arrange").output, key = "venX_show.100_0";
    // This key is searched for without its opening quote, so 3 characters lie between it and the
    // value, not 4.
    const std::size_t start = first.find(key) + key.size() + 3;
    const std::string stored = key + "=" + first.substr(start, first.find('"', start) - start);
    EXPECT_NE(shell(command + "edit --state '" + stored + "'").output.find(R"([["x","y1"]])"),
              std::string::npos)
        << stored;
}

// The same picture as without a screen, a dead key, the clipboard, a text through an editor page, and a
// dialog.
TEST(ShowForm, WorksOnARealScreen)
{
    TemporaryFolder folder;
    EXPECT_EQ(shell("tests/application/on_a_screen.sh " + show + " " + folder.path).output,
              R"({"event":1297,"id":10,"value":"á'"}
{"event":1297,"id":20,"value":"á'"}
{"event":1297,"id":20,"value":"<b>á'<\/b>"}
{"event":1297,"id":20,"value":"b<b>á'<\/b>"}
)");
}

} // namespace
