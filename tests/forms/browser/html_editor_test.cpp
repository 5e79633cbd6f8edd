/*
 * These tests open a form with an HTML field and play steps on its editor, with a fake browser in
 * place of a real one. The presenter hands out views that all write to one Page, so a test sets
 * there how the page will behave and reads afterwards what it was given. When the editor's page
 * exists in the program folder, HTML goes out to it and comes back; otherwise a preview is shown.
 */
#include "core/system/library_environment.hpp"
#include "forms/edit/html_markup.hpp"
#include "forms/form_fixture.hpp"
#include "temporary_folder.hpp"

namespace forms {
namespace {

using window::BrowserView;

// What a browser was told, and how its page behaves.
struct Page {
    // This many calls get no answer before the page counts as loaded.
    int calls_while_loading = 0;
    bool gives_text = true;
    std::string address = {}, html = {};
    BrowserView::Scripts scripts = BrowserView::Scripts::run;
};

struct PageView : BrowserView {
    Page& page;

    explicit PageView(Page& shown)
        : page(shown)
    {
    }
    void place(Rect, Rect) override {}
    void focus(bool) override {}
    void navigate(std::string_view address) override { page.address = address; }
    void show_html(std::string_view html, std::string_view, Scripts scripts) override
    {
        page.html = html;
        page.scripts = scripts;
    }
    std::optional<std::string> call(std::string_view function, std::optional<std::string_view> text) override
    {
        // No answer means not ready yet, so the caller has to try again.
        if (page.calls_while_loading-- > 0)
            return std::nullopt;
        if (function == "SETHTML")
            return page.html = text.value();
        // The added mark tells text that came back from the page from text that was only sent to
        // it.
        return page.gives_text ? std::optional{page.html + "!"} : std::nullopt;
    }
};

struct BrowsingPresenter : window::HeadlessPresenter {
    Page page;

    std::unique_ptr<BrowserView> create_browser(Window&) override { return std::make_unique<PageView>(page); }
};

struct HtmlEditor : FormTest {
    TemporaryFolder program;
    BrowsingPresenter browsing;

    HtmlEditor()
    {
        // The program folder becomes the temporary one, so a test decides whether the editor's
        // page exists by writing it or not.
        core::library_start(program / "program.so");
        core::state_store().keep_in_memory();
        this_desktop().set_presenter(&browsing);
        html_images_folder() = "/fotos";
    }
    ~HtmlEditor() override
    {
        html_images_folder().clear();
        // The views refer to the page inside browsing, which is destroyed after this body, so the
        // windows close first and the desktop goes back to the fixture's own presenter.
        this_desktop().close_all();
        this_desktop().set_presenter(&presenter);
    }

    // Answers what the field reports.
    std::string edit(const std::string& options, std::string_view html, const std::string& steps)
    {
        open("1 11:EMM1" + options);
        form.set_child_text(11, html);
        browsing.add_steps("send 11 273 3616\n" + steps);
        const std::string reports = play();
        EXPECT_EQ(browsing.take_failure(), "") << steps;
        return reports;
    }
};

TEST_F(HtmlEditor, SavesOnlyWhatThePageHasGivenBack)
{
    program.write("bin/nicedit/demos/editorVT.html", "");
    const std::string html = R"(<img src="***RUTAIMG***a" /><img src="***RUTAIMG***b" />)";
    const std::string resolved = R"(<img src="/fotos/a" /><img src="/fotos/b" />)";
    struct Case {
        std::string options;
        Page page;
        std::string steps, handed_over, reports;
    };
    // The page is handed real image paths, but the field reports the ***RUTAIMG*** marks again.
    // Clicking before the page has loaded hands nothing over, and a page that gives no text back
    // leaves the field unreported.
    const Case cases[] = {
        {"", {.calls_while_loading = 3}, "wait 1000\nclick 1000", resolved, "11=" + html + "! "},
        {"", {}, "wait 1000\nclick 1001", resolved, ""},
        {"", {}, "click 1000\nclick 1000", "", ""}, // too early: an error to close
        {"", {.gives_text = false}, "wait 1000\nclick 1000\nclick 1000", resolved, ""},
        {"a0", {}, "wait 1000\nkey F1\nclick 1001", resolved, ""},
    };
    for (const Case& c : cases) {
        browsing.page = c.page;
        EXPECT_EQ(edit(c.options, html, c.steps), c.reports) << c.steps;
        EXPECT_EQ(browsing.page.html, c.handed_over) << c.steps;
        EXPECT_TRUE(browsing.page.address.ends_with("bin/nicedit/demos/editorVT.html"));
    }
}

TEST_F(HtmlEditor, WithoutAPageShowsAPreviewThatRunsNoScript)
{
    EXPECT_EQ(edit("", "100%s\r\n***RUTAIMG***a\r\n", "click 1000"), "");
    // The %s shows that the text is not used as a format. Its two line ends make three lines, the
    // last one empty.
    EXPECT_NE(browsing.page.html.find("\n100%s<br>\r\n/fotos/a<br>\r\n<br>\n</div>"), std::string::npos)
        << browsing.page.html;
    EXPECT_EQ(browsing.page.scripts, BrowserView::Scripts::forbidden);
}

} // namespace
} // namespace forms
