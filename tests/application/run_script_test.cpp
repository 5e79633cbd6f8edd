/*
 * Runs the run-script program through a shell and checks what it prints, its exit status and the
 * files it leaves. The fixture gives each test a folder that holds the main script and also comes
 * first in PATH, so a test can put a program of its own in front of the installed one.
 */
#include "platform/folder.hpp"
#include "shell.hpp"
#include "temporary_folder.hpp"

#include <sys/stat.h>

#include <algorithm>

namespace {

class RunScript : public testing::Test {
protected:
    TemporaryFolder home;

    // The programs of the home folder are found first.
    ShellResult run(const std::string& code)
    {
        // Errors go to a file of their own, so output holds only what the script prints.
        return shell("PATH=" + home.path + ":$PATH " TOOLS_FOLDER "/run-script " + home.path + " " +
                     home.write("main.xjs", code) + " 2>" + home / "errors");
    }
};

TEST_F(RunScript, PrintsTheTraceAndTheValueOrTheError)
{
    // The file holds ñ as the single byte F1, yet the program prints it as UTF-8.
    home.write("Informes/lib.xjs", "prinl('a\xF1o')");
    const ShellResult done = run("incluir('lib'); prin(programa); diapregunta('a'); DEBUG; 1.5");
    EXPECT_EQ(done.output, "año\nrun-script\n= 1.5\n");
    EXPECT_EQ(done.status, 0);

    EXPECT_EQ(run("error('mal')").status, 1);
    EXPECT_EQ(home.read("errors"), "mal\n");
    EXPECT_EQ(shell(TOOLS_FOLDER "/run-script 2>&1").status, 2);
    EXPECT_EQ(shell(TOOLS_FOLDER "/run-script /nowhere main.xjs 2>&1").output,
              "There is no folder /nowhere\n");
}

TEST_F(RunScript, MakesTheExampleInvoice)
{
    platform::create_folder(home / "Temporales");
    ASSERT_EQ(shell("cp -r examples/invoice/. " + home.path).status, 0);
    auto at_home = [&](const std::string& command) {
        return shell("cd " + home.path + "; " + command).output;
    };
    EXPECT_EQ(at_home(TOOLS_FOLDER
                      R"(/run-script . invoice.xjs --report 'var destino=1041, PDFfilsalida="a.pdf"')"),
              "= 1\n");
    EXPECT_EQ(at_home("pdftotext -raw a.pdf - | grep -oE '^Total.*|Hoja.*'"),
              "Total 99.439,86 €\nHoja 1 de 1\n");
    // Draws the page as a picture and reads its QR code back, which proves that the code can be
    // scanned.
    EXPECT_EQ(at_home("pdftoppm -gray a.pdf a; zbarimg -q --nodbus a-1.pgm"),
              "QR-Code:F26-0142;31/03/2026;99439.86\n");
}

TEST_F(RunScript, TurnsRtfIntoPdf)
{
    const std::string rtf = home.write("a.rtf", R"({\rtf1 uno\page dos\page tres})");
    EXPECT_EQ(run("rtf2pdf('" + rtf + "', '" + home / "a.pdf" + "')").status, 0);
    EXPECT_EQ(shell("pdftotext " + home / "a.pdf" + " - | grep -oE 'uno|dos|tres|Página 3.*'").output,
              "uno\ndos\ntres\nPágina 3 / 3\n");
    // The RTF file stands where a folder is needed, so the PDF cannot be created.
    EXPECT_EQ(run("rtf2pdf('" + rtf + "', '" + rtf + "/a.pdf')").status, 1);
}

TEST_F(RunScript, SpeaksEachTextInTurn)
{
    // The real program, with a file in place of the loudspeaker.
    chmod(home.write("espeak-ng", "#!/bin/sh\ncd \"${0%/*}\"; PATH=${PATH#*:}; echo $4 >>voices\n"
                                  "exec espeak-ng -w speech.wav \"$@\"\n")
              .c_str(),
          0700);
    // The wrapper notes its fourth argument, takes its own folder out of PATH and runs the real
    // espeak-ng. The unknown voice nadie becomes es, and a text that begins with dashes must be
    // spoken, not taken for an option.
    EXPECT_EQ(run("habla('Hola', 'CATALAN') + habla('--version de la obra', 'nadie')").output, "= 0\n");
    EXPECT_EQ(home.read("voices"), "\nroa/ca\nes\n");
    const std::string sound = home.read("speech.wav");
    // The file holds the last text spoken; silence would be nearly all zeros.
    EXPECT_GT(std::ranges::count_if(sound, [](char byte) { return byte != 0; }), 10'000);
}

} // namespace
