#include "report/report_fixture.hpp"

#include <sys/stat.h>

namespace report {

using Printer = ReportTest;

// A print server of the test's own, with a queue that is stopped and so keeps its jobs. The client library
// reads its server's name once, so the report runs in a process of its own.
TEST_F(Printer, ReceivesOneJobWithThePagesOfTheRange)
{
    chmod(home.path.c_str(), 0755);
    home.write("cups/cupsd.conf",
               "Listen " +
                   home / "socket\n<Policy default>\n<Limit All>\nOrder deny,allow\n</Limit>\n</Policy>\n");
    home.write("cups/printers.conf", "<DefaultPrinter obra>\nDeviceURI file:///dev/null\nState "
                                     "Stopped\nAccepting Yes\n</DefaultPrinter>\n");
    std::string folders = "FileDevice Yes\n";
    for (std::string key : {"ServerRoot", "CacheDir", "StateDir"})
        folders += key + " " + home / "cups\n";
    for (std::string key : {"AccessLog", "ErrorLog", "PageLog", "Printcap", "RequestRoot"})
        folders += key + " " + home / key + "\n";
    home.write("cups/cups-files.conf", folders);
    home.write(
        "three.xjs",
        "var p = impresor(); for (var i = 1; i <= 4; i++) { p.campo('p' + i); p.linea(); p.pagina(); }");
    const ShellResult run = shell(core::text_printf(
        "cd %s; export CUPS_SERVER=$PWD/socket; /usr/sbin/cupsd -f -c $PWD/cups/cupsd.conf -s "
        "$PWD/cups/cups-files.conf >&2 & server=$!;"
        "for try in $(seq 300); do lpstat -p obra >/dev/null 2>&1 && break; sleep 0.1; done;"
        "%s/run-script . three.xjs --report 'var destino=1, pagpri=2, pagult=3;' 2>&1; kill $server; wait",
        home.path, TOOLS_FOLDER));
    EXPECT_EQ(run.output, "= 4\n");
    EXPECT_EQ(pages_of(home / "RequestRoot/d00001-001"), (Texts{"p2", "p3"}));
}

} // namespace report
