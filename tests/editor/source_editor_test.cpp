/*
 * Drives the text editor as a user would, with keys, mouse, menus and dialogs, and checks its
 * text, its reports and the files it saves. A test opens a form whose control 10 is the editor,
 * set up by a short code, then plays steps and compares the result. Where a message will
 * interrupt, the steps and take_message() are queued first and a later play() runs them. User
 * settings, the clipboard and the interface callbacks are shared state, so they are set before the
 * step that depends on them.
 */
#include "canvas/clipboard.hpp"
#include "drawing/interface_style.hpp"
#include "editor/editor_fixture.hpp"
#include "richtext/samples.hpp"
#include "window/file_drop.hpp"

namespace editor {

namespace {

using namespace forms;
using Format = EditorInterface::Format;
using Editors = EditorTest;

TEST_F(Editors, FollowKeysAndMouse)
{
    // Form code, steps and the text left at the end. Undo takes back a whole run of typing, and
    // new typing after an undo leaves nothing to redo. A double click selects a word, and a drag
    // that starts and ends inside words takes them whole. The decimal key writes a comma while a
    // typed point stays a point. Tab enters text only with the t option, and with S Enter adds no
    // line.
    const std::tuple<std::string, std::string, std::string> cases[] = {
        {"R", "type año\nkey left\nkey backspace\nkey enter\ntype x", "a\r\nxo"},
        {"R", "type uno dos\nkey ctrl+shift+left\nkey ctrl+x\nkey home\nkey ctrl+v", "dosuno "},
        {"R", "type uno\nkey enter\ntype dos\nkey ctrl+z\nkey up\nkey end\ntype !", "uno!\r\n"},
        {"R", "type uno\nkey ctrl+z\nkey ctrl+y\ntype s", "unos"},
        {"R", "type uno\nkey ctrl+z\ntype x\nkey ctrl+y", "x"},
        {"R", "type uno dos\nclick 10 8 6\nclick 10 8 6\ntype 1", "1 dos"},
        {"R", "type uno dos\ndrag 10 0 6 200 6\nkey delete", ""},
        {"R", "type uno\nkey enter\ntype dos\nclick 10 2 6\nkey delete", "dos"},
        {"R", "type mmmm mmmm dos\ndrag 10 26 6 66 6\nkey delete", " dos"},
        {"R", "type 1\nkey decimal\ntype .\nkey tab", "1,."},
        {"Rt", "key tab\nkey ctrl+tab", "\t"},
        {"RS", "type a\nkey enter\ntype b", "ab"},
        {"Ra0,'fijo'", "type a\nkey ctrl+a\nkey delete\nkey ctrl+x", "fijo"},
    };
    for (const auto& [code, steps, text] : cases) {
        open("1 10:" + code);
        form.focus_child(10);
        play(steps);
        EXPECT_EQ(shown(), text) << steps;
    }
}

TEST_F(Editors, WriteAsLargeAsTheInterfaceFont)
{
    // RTF counts font sizes in half points: 16 pixels at 96 to the inch are 12 points, hence
    // \fs24. Without a setting the text is 8 points.
    for (auto [font, written] :
         {std::pair{"-16,0,0,0,400,0,0,0,0,3,2,1,34,Arial", "\\fs24 a"}, {"", "\\fs16 a"}}) {
        core::state_set("estado", "letra1", font);
        // The style has to be read again after the setting changes and before the form opens.
        drawing::read_interface_style();
        open("1 10:R,'a'");
        EXPECT_NE(edited().get_text(Format::rtf).find(written), std::string::npos) << written;
    }
}

TEST_F(Editors, TakeADroppedPictureWhileEditable)
{
    ASSERT_EQ(canvas::save_image(canvas::Bitmap{{4, 4}}, folder / "a.png"), 0);
    for (bool editable : {true, false}) {
        open("1 10:VRTF", {600, 200});
        form.enable_child(10, editable);
        window::drop_file(form.window(), {200, 120}, folder / "a.png");
        play();
        // The picture must be found exactly when the editor is enabled, so both rounds share one
        // check.
        EXPECT_EQ(edited().get_text(Format::rtf).find("pngblip") != std::string::npos, editable);
    }
}

TEST_F(Editors, TellTheFirstChangeAndReportWhenLeft)
{
    open("1 10:Rs3c12 11:B,'x' 12:S");
    int changes = 0;
    form.handler = [&](EventMessage& event) {
        changes += event.id == 10 && event.is_command(forms::notification::first_change);
        return pass_on;
    };
    edited().set_text("a\nb");
    // set_text() leaves the position at the start. After the click and the typing the caret is
    // behind "bcd" on the second line, and lines count from 0.
    EXPECT_EQ(form.get_child_text(12), "Ln 0, Col 0");
    EXPECT_EQ(play("click 10\ntype cd"), "");
    EXPECT_EQ(form.get_child_text(12), "Ln 1, Col 3");
    // Setting the text does not count as a change, and two typed letters count once.
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(play("key tab"), "10=a\nbcd ");
    // Leaving again without a change reports nothing.
    EXPECT_EQ(play("click 10\nkey tab"), "");
}

TEST_F(Editors, KeepTheClipboardAndTheLimit)
{
    core::users_store().set("venR_maxbufferMB", "1");
    open("1 10:Rm0,'secreto'");
    canvas::clipboard().put({.text = std::string(1024 * 1024, 'x')});
    std::string warning;
    script("click 10\nkey ctrl+a\nkey ctrl+c");
    take_message(warning);
    // Everything is still selected, so an accepted paste would replace "secreto" with the
    // clipboard's 1,048,576 letters.
    play("key ctrl+v");
    EXPECT_EQ(warning, "Operación no permitida");
    EXPECT_EQ(shown(), "secreto");

    // The limit holds back what the user enters, not what the program sets, so one byte more than
    // 1 MB is taken whole.
    edited().set_text(std::string(1024 * 1024 + 1, 'x'));
    EXPECT_EQ(shown().size(), 1024 * 1024 + 1u);

    // A picture larger than the limit does not use it up: typing still works afterwards.
    const std::string photo(1024 * 1024 + 1, 'x');
    edited().set_text("{\\rtf1{\\pict\\pngblip\\bin" + std::to_string(photo.size()) + " " + photo + "}}");
    play("click 10\ntype Fachada");
    EXPECT_EQ(shown(), "Fachada");
}

TEST_F(Editors, SaveUnderTheNameThatWasMeant)
{
    const struct {
        std::string options, typed, saved;
        bool is_rtf;
    } cases[] = {
        {"", "Acta 05.03.2024", "Acta 05.03.2024.rtf", true},
        {"", "Carta.doc", "Carta.doc.rtf", true},
        {"", "Carta.TXT", "Carta.TXT", false},
        {"s1", "ventas.sql", "ventas.sql", false},
        {"s1", "ventas", "ventas.rtf", true},
    };
    for (const auto& [options, typed, saved, is_rtf] : cases) {
        open("1 10:R" + options + ",'texto'");
        play("click 10\nkey ctrl+g\nchoose " + folder / typed);
        EXPECT_EQ(richtext::is_rtf(folder.read(saved)), is_rtf) << saved;
        EXPECT_EQ(richtext::rtf_to_text(folder.read(saved)), "texto") << saved;
    }
}

TEST_F(Editors, KeepTheirTextWhenALoadIsInterrupted)
{
    open("1 10:R,'antes'");
    // Answering true asks for the load to stop, and the text is long enough for progress to be
    // reported.
    core::set_user_interface(
        {.open_progress = [](auto...) { return true; }, .show_progress = [](auto...) { return true; }});
    std::string body;
    while (body.size() < 500'000)
        body += "uno dos tres\\par ";
    EXPECT_EQ(edited().set_text(richtext::rtf_of(body)), -1);
    // The callbacks are shared by the whole program, so they are put back before anything else
    // loads.
    core::set_user_interface({});
    EXPECT_EQ(shown(), "antes");
}

TEST_F(Editors, OfferToOpenAnIncludedScript)
{
    const std::string included = folder.write("guiones/comun.xjs", "");
    open("1 10:Rs3i1");
    std::string opened;
    form.handler = [&](EventMessage& event) {
        // The editor asks the form for the folder and reads the answer from the event's record;
        // the included name is then looked up there without its ending.
        if (event.is_command(forms::notification::script_folder))
            *event.record<std::string>() = folder / "guiones";
        if (event.is_command(forms::notification::open_include))
            opened = event.text();
        return pass_on;
    };
    play("click 10\ntype incluir (\"comun\");\nright-click 10 60 6\nmenu Leer && Grabar\n"
         "menu Abrir archivo 'guiones/comun.xjs'");
    EXPECT_EQ(opened, included);
}

TEST_F(Editors, FindAndReplace)
{
    open("1 10:Rs2,'sol Sol solo sol'");
    std::string told;
    // The search ignores case but wants whole words, so "Sol" changes and "solo" stays. Three
    // words are replaced, yet the message says 2, because the first was done by the single
    // replacement before it.
    script("click 10\nkey ctrl+home\nkey ctrl+r\ntype sol\nclick 101\ntype mar\nclick 102\nclick 1001\nclick "
           "1002");
    take_message(told);
    play();
    EXPECT_EQ(shown(), "mar mar solo mar");
    EXPECT_EQ(told, "La cadena se ha reemplazado 2 veces.");

    script("click 100\nkey enter");
    take_message(told);
    play("key escape");
    EXPECT_EQ(told, "La cadena buscada no se encuentra.");
    // Escape has closed the search window, so just the form under test is left.
    EXPECT_EQ(open_forms().size(), 1u);
}

TEST_F(Editors, FormatWithTheToolbarAndSaveAndLoad)
{
    open("1 10:VRTF", {640, 200});
    auto is_checked = [&](int button) {
        return control(10).window().find(button)->send(message::get_value) != 0;
    };
    play("click 2\ntype uno \nclick 8002\ntype dos\nkey ctrl+9");
    EXPECT_TRUE(is_checked(command::bold) && is_checked(command::align_right));
    // At the start of the line the caret is in "uno ", which was typed before bold was switched
    // on.
    play("key home");
    EXPECT_FALSE(is_checked(command::bold));

    play("key ctrl+a\nclick 8001\ntype 14\nkey enter"); // the text is safe from what chooses in the list
    // 14 points are 28 half points.
    EXPECT_NE(edited().get_text(Format::rtf).find("\\fs28 uno"), std::string::npos);
    play("key end\ntype !");
    EXPECT_EQ(shown(), "uno dos!");
    // Moves the caret to the front, so that the picture becomes the first run.
    play("key home");

    const std::string picture = folder / "punto.bmp";
    ASSERT_EQ(canvas::save_image(canvas::Bitmap{{8, 4}, canvas::pixel_of(canvas::black)}, picture), 0);
    play("click 8020\nchoose " + picture + "\nkey ctrl+g\nchoose " + folder / "nota");
    const std::string saved = folder.read("nota.rtf");
    const richtext::Paragraph paragraph = richtext::read_rtf(saved).paragraphs.front();
    ASSERT_EQ(paragraph.runs.size(), 3u);
    // Sizes are in twentieths of a point, 15 to a pixel at 96 to the inch: 8 × 15 = 120 and 4 × 15
    // = 60.
    EXPECT_EQ(paragraph.runs[0].picture->size, (Size{120, 60}));
    EXPECT_TRUE(paragraph.runs[2].format.bold);

    edited().set_text("otra");
    // Loading the file and leaving reports the very text that was saved, so a round trip changes
    // nothing.
    EXPECT_EQ(play("key ctrl+l\nchoose " + folder / "nota.rtf" + "\nkey ctrl+tab"), "10=" + saved + " ");

    form.enable_child(10, false);
    EXPECT_FALSE(edited().is_editable());
    EXPECT_TRUE(control(10).window().find(8)->rect().empty());
}

} // namespace

} // namespace editor
