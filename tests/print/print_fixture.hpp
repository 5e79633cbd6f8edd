#pragma once

#include "core/system/library_environment.hpp"
#include "forms/form_fixture.hpp"
#include "print/job.hpp"
#include "print/page_store.hpp"
#include "temporary_folder.hpp"

namespace print {

// A program with windows, in a folder of its own.
class PrintTest : public forms::FormTest {
protected:
    TemporaryFolder home;

    PrintTest()
    {
        for (const char* folder : {"Informes", "Temporales", "Configuraciones", "Macros"})
            platform::create_folder(home / folder);
        core::library_start(home / "obras");
        core::state_store().keep_in_memory();
        core::state_set_int("imprime", "noabrepdf", 1);
    }

    static drawing::Cdibemf recorded_page(Cimpresora& job, std::string_view text,
                                          canvas::Colour paper = canvas::white)
    {
        EXPECT_EQ(job.open(drawing::PrinterMode::measure), 0);
        job.emf(&job);
        job.fill(job.page(), paper);
        job.font = job.fonts[4];
        job.text(job.print_area.left, job.print_area.top, text);
        job.cierra();
        drawing::Cdibemf page;
        page.copy_from(job.metafile);
        job.libera();
        return page;
    }

    // A step that looks at the title of the topmost window; that of an error ends in " - ERROR".
    void expect_title(std::string title)
    {
        then([title] { EXPECT_EQ(forms::this_desktop().topmost()->text(), title); });
    }
    void expect_an_error()
    {
        expect_title("obras - ERROR");
        script("key escape");
    }
};

} // namespace print
