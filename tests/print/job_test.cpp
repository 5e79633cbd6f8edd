#include "canvas/printers.hpp"
#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/standard_folders.hpp"
#include "core/settings/state.hpp"
#include "core/system/library_environment.hpp"
#include "print/job.hpp"
#include "shell.hpp"
#include "temporary_folder.hpp"

namespace print {

namespace {

using drawing::PrinterMode;

struct PrintJob : testing::Test {
    TemporaryFolder folder;

    PrintJob()
    {
        core::library_start(folder / "program.so");
        core::state_store().keep_in_memory();
    }
};

TEST_F(PrintJob, KeepsItsConfigurationInAFile)
{
    Cimpresora job;
    EXPECT_EQ(job.configuration_name, "A4v");
    job.margin_left = 2.54;
    job.fonts[2].record.face = "Peña";
    canvas::write_devmode({.orientation = canvas::PrinterSettings::landscape}, job.devmode);
    ASSERT_EQ(job.write_configuration("apaisada [privada]", Shelf::shared), 0);

    Cimpresora read{"apaisada"};
    ASSERT_EQ(read.open(PrinterMode::measure), 0);
    EXPECT_EQ(read.fonts[2].record.face, "Peña");
    EXPECT_EQ(read.print_area.left, 600);
    EXPECT_GT(read.page().width(), read.page().height());
    EXPECT_EQ(read.read_configuration("apaisada", Shelf::shared), -1);

    std::string bytes;
    ASSERT_EQ(core::file_read(core::config_path("apaisada.cni"), bytes), 0);
    EXPECT_EQ(bytes.size(), 832 + job.devmode.size());
    bytes[831] = 0x7F; // the length of the DEVMODE
    ASSERT_EQ(core::file_write(core::config_path("apaisada.cni"), bytes), 0);
    EXPECT_EQ(read.read_configuration("apaisada"), -1);
    EXPECT_EQ(read.margin_left, 2);
}

TEST_F(PrintJob, ReplacesAFileOnlyWithAnEndedDocument)
{
    const std::string path = folder.write("a.pdf", "older");
    Cimpresora job;
    for (bool ends : {false, true}) {
        EXPECT_EQ(folder.read("a.pdf"), "older");
        ASSERT_EQ(job.open(PrinterMode::print, path), 0);
        ASSERT_EQ(job.start_page(), 0);
        job.font = job.fonts[4];
        job.text(job.print_area.left, job.print_area.top, "hoja");
        EXPECT_EQ(ends ? job.end_document() : job.close(), 0);
    }
    EXPECT_EQ(shell("pdftotext " + path + " -").output, "hoja\n\n\f");

    job.printer_name = "ninguna";
    EXPECT_EQ(job.open(PrinterMode::print), -1);
    EXPECT_EQ(core::last_error().message, "Impresora incorrecta (ninguna)");
}

} // namespace

} // namespace print
