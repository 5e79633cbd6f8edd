/*
 * Prints a four-page script report to a print server of its own and checks that a single job
 * receives just the pages asked for.
 */
#include "print_server.hpp"
#include "report/report_fixture.hpp"

namespace report {

using Printer = ReportTest;

TEST_F(Printer, ReceivesOneJobWithThePagesOfTheRange)
{
    const PrintServer server;
    home.write(
        "three.xjs",
        "var p = impresor(); for (var i = 1; i <= 4; i++) { p.campo('p' + i); p.linea(); p.pagina(); }");
    const ShellResult run = shell(core::text_printf(
        "cd %s; %s/run-script . three.xjs --report 'var destino=1, pagpri=2, pagult=3;' 2>&1", home.path,
        TOOLS_FOLDER));
    EXPECT_EQ(run.output, "= 4\n");
    // With pagpri=2 and pagult=3, p1 and p4 stay out of the job.
    EXPECT_EQ(pages_of(server.file_of_job(1)), (Texts{"p2", "p3"}));
}

} // namespace report
