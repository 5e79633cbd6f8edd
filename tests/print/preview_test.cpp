#include "print/preview.hpp"

#include "core/files/file.hpp"
#include "full_disk.hpp"
#include "print/print_fixture.hpp"
#include "print_server.hpp"

#include <thread>

namespace print {

class PreviewWindow : public PrintTest {
protected:
    void show_two_pages(bool disk_is_full = false)
    {
        Cimpresora job;
        Cimppre preview{job};
        for (const char* text : {"uno", "dos"}) {
            const drawing::Cdibemf page = recorded_page(job, text);
            std::optional<FullDisk> disk;
            if (disk_is_full)
                disk.emplace();
            preview.add_page(page);
        }
        script("click 1006");
        EXPECT_EQ(preview.presenta(Cimppre::Report::ended), Cimppre::Answer::closed);
        EXPECT_FALSE(presenter.has_steps());
    }
};

TEST_F(PreviewWindow, PrintsThePageShownOrAllAsOneJobOrSeveral)
{
    const PrintServer server;
    std::thread{[&] {
        forms::this_desktop().set_presenter(&presenter);
        Cimpresora job;
        job.printer_name = "OBRA"; // the queue's name, in other letters
        EXPECT_EQ(job.write_configuration("A4v"), 0);
        script("click 1004\nmenu Imprimir página actual...\nwait 1000\n"
               "click 1004\nmenu Imprimir todas las páginas (una a una)...\nwait 1000\n"
               "click 1004\nmenu Imprimir todas las páginas...");
        show_two_pages();
        forms::this_desktop().set_presenter(nullptr);
    }}.join();
    std::string printed;
    for (int job = 1; job <= 4; ++job)
        printed += shell("pdftotext -q -raw " + server.file_of_job(job) + " -").output + "|";
    EXPECT_EQ(printed, "dos\n\f|uno\n\f|dos\n\f|uno\n\fdos\n\f|");
}

TEST_F(PreviewWindow, ShowsTheNewestPageWhenTheDiskTakesNone)
{
    script("click 1001");
    expect_title("Imprime - Preliminar (Página 2)");
    script("click 1003\nmenu Exportar a PDF (.pdf)...\nchoose " + home / "a.pdf");
    expect_an_error();
    script("wait 1000\nclick 1003\nmenu Grabar página actual como archivo metafile (.emf)...\nchoose " +
           home / "a.emf");
    show_two_pages(true);
    EXPECT_FALSE(core::file_exists(home / "a.pdf"));
    EXPECT_EQ(drawing::Cdibemf{}.load(home / "a.emf"), 0);
}

} // namespace print
