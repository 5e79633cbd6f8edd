/*
 * Turns RTF into PDF with and without an editor, and copies text out of the preview. The PDFs are
 * read back with pdftotext and compared as one line of words.
 */
#include "canvas/clipboard.hpp"
#include "editor/editor_fixture.hpp"
#include "editor/rtf_preview.hpp"
#include "richtext/samples.hpp"
#include "shell.hpp"

namespace editor {

namespace {

struct EditorPrinting : EditorTest {
    // Pages end in "|".
    std::string words_of(const std::string& pdf)
    {
        // Page ends become '|' first; then runs of blanks and line ends shrink to one blank, so
        // the layout does not matter.
        return shell("pdftotext -layout " + folder / pdf + " - | tr '\\f' '|' | tr -s ' \\n' ' '").output;
    }
};

TEST_F(EditorPrinting, ConvertsWithoutWindows)
{
    core::set_no_window_mode(true);
    core::users_store().set("imp_rtf_pie", "2");
    // Three pages result: one ended by \page, one by the marker, and one for the picture, which
    // must not spill onto a fourth however tall it is.
    const std::string rtf =
        folder.write("a.rtf", richtext::rtf_of("uno\\page dos\\par " + std::string{richtext::page_marker} +
                                               "\\par " + richtext::red_picture(900, 90'000)));
    ASSERT_EQ(convert_rtf_to_pdf(rtf, folder / "a.pdf"), 0);
    EXPECT_EQ(words_of("a.pdf"), "uno Página 1 / 3 |dos Página 2 / 3 |Página 3 / 3 |");

    EXPECT_EQ(convert_rtf_to_pdf(folder / "missing.rtf", folder / "a.pdf"), 1);
    // The PDF written before is still there after the failed conversion.
    EXPECT_TRUE(folder.read("a.pdf").starts_with("%PDF"));
    EXPECT_EQ(convert_rtf_to_pdf(rtf, folder / "a.rtf/b.pdf"), 1);
}

TEST_F(EditorPrinting, ExportsWhatWasTypedAndLeavesIt)
{
    core::users_store().set("imp_rtf_pie", "0");
    open("1 10:R,'puesto'");
    play("click 10\ntype  y escrito");
    control<CvenR>(10).run_command(command::export_pdf_to, 0, folder / "a.pdf");
    EXPECT_EQ(words_of("a.pdf"), "puesto y escrito |");
    EXPECT_EQ(shown(), "puesto y escrito");
}

TEST_F(EditorPrinting, PreviewCopiesItsText)
{
    // The steps are queued before the preview is shown, since that call returns only once they
    // have closed it. The typed "no" must not reach the copied text.
    std::string told;
    script("click 200\ntype no\nclick 1003");
    take_message(told);
    script("click 1004");
    EXPECT_EQ(show_rtf_preview(folder.write("a.rtf", richtext::rtf_of("hola"))), 0);
    EXPECT_EQ(richtext::rtf_to_text(canvas::clipboard().content().rtf), "hola");
    EXPECT_EQ(show_rtf_preview(folder / "missing.rtf"), 1);
}

} // namespace

} // namespace editor
