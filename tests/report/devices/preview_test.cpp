#include "core/files/folder.hpp"
#include "core/files/standard_folders.hpp"
#include "print/bundle.hpp"
#include "print/bundle_viewer.hpp"
#include "report/report_fixture.hpp"
#include "window/desktop.hpp"
#include "window/headless_presenter.hpp"

namespace report {

using window::this_desktop;

class Preview : public ReportTest {
protected:
    window::HeadlessPresenter presenter;
    std::string seen; // the pages in the window's title
    const std::string four_pages =
        "for (var i = 1; i <= 4; i++) { p.pagina(); p.campo('p' + i); p.linea(); }";

    Preview()
    {
        core::set_no_window_mode(false);
        core::state_set_int("imprime", "noabrepdf", 1);
        this_desktop().set_presenter(&presenter);
    }
    ~Preview() override
    {
        EXPECT_EQ(presenter.take_failure(), "");
        EXPECT_EQ(core::file_list(core::temp_path("pag*.emf")), Texts{});
        this_desktop().close_all();
        this_desktop().forget_quit();
        this_desktop().set_presenter(nullptr);
    }

    void step(const std::string& steps)
    {
        presenter.add_steps("wait 1000\n" + steps);
        presenter.add_step([this] {
            const std::string title{this_desktop().topmost()->text()};
            seen += title.substr(title.find(')') - 1, 1);
        });
    }
};

TEST_F(Preview, TurnsPagesWhileTheReportIsBeingMade)
{
    for (const char* button : {"901", "1000", "1001", "1000", "905", "904", "903"})
        step(std::string{"click "} + button);
    presenter.add_steps("click 1006");
    EXPECT_EQ(run(0, four_pages), "");
    EXPECT_EQ(seen, "1212411");
}

TEST_F(Preview, ClosedHalfWayEndsTheReportWithoutAnError)
{
    presenter.add_steps("click 1000\nkey escape");
    EXPECT_EQ(run(0, four_pages), "");
    EXPECT_EQ(pages, 2);
}

TEST_F(Preview, ExportsThePagesThatAreStillToCome)
{
    presenter.add_steps("click 1003\nmenu Exportar a PDF (.pdf)...\nchoose " + pdf + "\nclick 1006");
    EXPECT_EQ(run(0, four_pages, "var pagpri=2;"), "");
    EXPECT_EQ(pages_of(pdf), (Texts{"p2", "p3", "p4"}));
    const std::string left_edge = shell("pdftotext -bbox " + pdf + " - | grep -o -m1 'xMin=\"[0-9]*'").output;
    EXPECT_EQ(left_edge, "xMin=\"56\n") << "the margin of 2 cm";
}

TEST_F(Preview, AMistypedCommandInTheConsoleIsNoErrorOfTheReport)
{
    presenter.add_steps("type totl\nclick 1000\nkey enter\nclick 1006");
    EXPECT_EQ(run(1041, "p.campo('hola'); p.linea(); DEBUG;"), "");
}

TEST_F(Preview, IsAnErrorWithoutWindows)
{
    core::set_no_window_mode(true);
    EXPECT_TRUE(run(0, four_pages).starts_with("!No se puede abrir"));
    EXPECT_TRUE(run(0, "p.linea();").starts_with("!No se puede abrir"));
}

TEST_F(Preview, ABundleHoldsEveryPageAndIsFoundBehindAProgram)
{
    presenter.add_steps("choose " + home / "out.emv");
    EXPECT_EQ(run(1032, four_pages, "var pagpri=2;"), "");
    const std::string bundle = home.read("out.emv");
    EXPECT_EQ(bundle.substr(0, 8), std::string("\x1F\x2F\x3F\x4F\3\0\0\0", 8));
    Texts files;
    ASSERT_EQ(print::read_bundle("program \x1F\x2F\x3F\x4F code" + bundle, files), 0);
    ASSERT_EQ(files.size(), 3u);
    EXPECT_NE(files[2].find(std::string("p\0004\0", 4)), std::string::npos);
    EXPECT_EQ(print::read_bundle(bundle.substr(0, bundle.size() - 1), files), -1);

    presenter.add_steps("click 1000");
    presenter.add_step([] { EXPECT_EQ(this_desktop().topmost()->text(), "Página 2 / 3"); });
    EXPECT_EQ(print::show_bundle(home / "out.emv"), 0);
}

} // namespace report
