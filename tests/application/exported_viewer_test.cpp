/*
 * Exports a red and a blue page together with a viewer program, then hands the folder to a shell
 * script and checks the two lines it prints.
 */
#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "print/exports.hpp"
#include "print/print_fixture.hpp"
#include "shell.hpp"

namespace print {

using ExportedViewer = PrintTest;

TEST_F(ExportedViewer, ShowsItsPagesOnARealScreen)
{
    ASSERT_EQ(core::file_copy(TOOLS_FOLDER "/page-viewer", home / "Macros/emf.exe"), 0);
    Cimpresora job;
    PageStore pages;
    for (canvas::Colour paper : {canvas::rgb(255, 0, 0), canvas::rgb(0, 0, 255)})
        ASSERT_EQ(pages.add(recorded_page(job, "hoja", paper)), 0);
    // The answer is queued beforehand, because the export asks for the file before it returns.
    script("choose " + home / "report.exe");
    EXPECT_EQ(export_pages(Export::viewer_to_diskette, pages, job), -1); // which writes it and starts nothing
    EXPECT_EQ(core::last_error().message, "Unidad no disponible (A:)");
    EXPECT_EQ(shell("timeout 200 tests/application/exported_viewer.sh " + home.path).output,
              "ends with 0\nends with 1\n");
}

} // namespace print
