#include "editor/editor_fixture.hpp"
#include "grid/controls.hpp"
#include "shell.hpp"

namespace editor {

namespace {

// Their list is a grid, which the editors know by its type code alone.
using MailAttachments = EditorTest;

TEST_F(MailAttachments, AreSavedFromTheirListAndProgramsAskFirst)
{
    grid::register_controls(forms::upper_rooms());
    const std::string mail =
        folder.write("in/a.eml", "Content-Type: multipart/mixed; boundary=B\n\n--B\n"
                                 "Content-Disposition: attachment; filename=a.sh\n\nuno\n--B--\n");
    open("1 10:MAIL", {600, 300});
    ASSERT_EQ(form.send_to_child(10, forms::message::application, 0, 0, mail), 0);

    std::string question;
    script("click 22\nclick 100 80 30\nclick 100 80 30");
    then([&] { question = forms::open_forms().back()->get_child_text(201); });
    play("key enter");
    EXPECT_NE(question.find("a.sh"), question.npos);
    EXPECT_EQ(shell("find " + folder.path + " -name a.sh").output, "");

    play("click 23\nclick 100 80 30\nclick 1000\nchoose " + folder / "in");
    EXPECT_EQ(folder.read("in/a.sh"), "uno");
    EXPECT_EQ(forms::open_forms().size(), 1u);
}

} // namespace

} // namespace editor
