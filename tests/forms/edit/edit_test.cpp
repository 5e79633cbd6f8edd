#include "forms/edit/edit.hpp"

#include "canvas/clipboard.hpp"
#include "forms/edit/html_markup.hpp"
#include "forms/form_fixture.hpp"
#include "temporary_folder.hpp"

namespace forms {
namespace {

using Edit = FormTest;

TEST_F(Edit, ReportsWhatWasTypedOnce)
{
    struct Case {
        std::string options, steps, reports, text;
    };
    const Case cases[] = {
        {"m1", "type año\nkey tab", "11=AÑO ", "AÑO"},
        {"m2", "type AÑO\nkey tab\nkey tab\nkey tab", "11=año ", "año"},
        {"m3", "type 1a23\nkey backspace\nkey tab", "11=12 ", "12"},
        {"", "key tab", "", ""},
        {"", "type *\nkey tab", "11=* ", "*"},
        {"J1", "type *\nkey tab", "11? ", ""},
        {"", "type 1\nkey decimal\ntype .\nkey tab", "11=1,. ", "1,."},
        {"V1", "type a\nkey escape\nkey tab", "", ""},
        {"c3", "type abcde\nkey tab", "11=abc ", "abc"},
        {"v", "type ab", "11=a 11=ab ", "ab"},
        {"a0", "type ab\nkey tab", "", ""},
        {"", "type año\nkey home\nkey right\nkey delete\nkey tab", "11=ao ", "ao"},
        {"", "type uno dos\nkey ctrl+shift+left\nkey ctrl+x\nkey home\nkey ctrl+v\nkey tab", "11=dosuno  ",
         "dosuno "},
        {"", "type uno\nkey shift+home\nkey delete\nkey ctrl+z\nkey tab", "11=uno ", "uno"},
        {"Mc2", "type a\nkey enter\nkey tab", "11=a ", "a"},
        {"M", "type a\nkey enter\ntype b\nkey tab", "11=a\r\nb ", "a\r\nb"},
    };
    for (const Case& c : cases) {
        open("1 11:E" + c.options + "\n1 12:E");
        form.focus_child(11);
        EXPECT_EQ(play(c.steps), c.reports) << c.options << ": " << c.steps;
        EXPECT_EQ(form.get_child_text(11), c.text) << c.options << ": " << c.steps;
    }
}

TEST_F(Edit, ACellPastedFromASpreadsheetLosesItsLineEnd)
{
    open("1 11:E EM");
    canvas::clipboard().put({.text = "12,50\r\n"});
    EXPECT_EQ(play("click 11\nkey ctrl+v\nclick 12\nkey ctrl+v\nclick 11"), "11=12,50 12=12,50\r\n ");
}

TEST_F(Edit, AFullFieldMovesOnOnce)
{
    const std::pair<std::string, const char*> cases[] = {
        {"click 11\ntype 50001\nclick 14\ntype hola\nkey tab", "11=50001 14=hola "},
        {"click 11\ntype 50001\nkey tab\ntype a\nclick 14", "11=50001 12=a "},
        {"click 13\ntype ab\ntype c\nkey tab", "13=a 13=ab 14=c "},
        {"click 13\ntype a\nkey shift+b\ntype c\nkey tab", "13=a 13=aB 14=c "},
    };
    for (const auto& [steps, reports] : cases) {
        open("1 11:Ec5p1 E Ec2p1v E E");
        EXPECT_EQ(play(steps), reports) << steps;
    }
}

TEST_F(Edit, ALookupKeepsTheTextUntilAValueIsChosen)
{
    std::string chosen;
    open("1 11:EJ1m3A1,'12' 12:E");
    form.handler = [&](EventMessage& event) {
        if (event.message == message::lookup_request && !chosen.empty())
            form.set_child_text(11, chosen);
        return pass_on;
    };
    for (const char* value : {"", "34"})
        for (const char* lookup : {"key F12", "middle-click 11"}) {
            form.set_child_text(11, "12");
            chosen = value;
            EXPECT_EQ(play("click 11\n" + std::string{lookup}), "11? ") << lookup;
            EXPECT_EQ(form.get_child_text(11), chosen.empty() ? "12" : "34") << lookup;
        }
}

TEST_F(Edit, KeepsAPasswordOffTheClipboard)
{
    open("1 11:E\n1 12:Ek");
    ASSERT_TRUE(control(12).is_secret());
    play("click 11\ntype visto\nkey shift+home\nkey ctrl+c\nclick 12\ntype secreto\nkey shift+home\nkey "
         "ctrl+c\n"
         "key ctrl+x\nclick 11\nkey end\nkey ctrl+v");
    EXPECT_EQ(form.get_child_text(11), "vistovisto");
}

TEST_F(Edit, NoDialogShowsAPassword)
{
    open("1 11:EkM1");
    play("click 11\ntype secreto\nkey shift+home");
    for (const char* step : {"key ctrl+F9", "send 11 273 3600", "send 11 273 3616"}) {
        script(step);
        then([&] { EXPECT_EQ(open_forms().size(), 1u) << step; });
        play();
    }
}

TEST_F(Edit, ASelectedLinkIsEditedAndNotNested)
{
    open("1 11:EM1");
    form.set_child_text(11, R"(<a target="_blank" href="a">uno</a>)");
    play("click 11\nsend 11 273 177\nsend 11 273 3600\nclick 120\nkey end\ntype \"b\nclick 1000");
    EXPECT_EQ(form.get_child_text(11), R"(<a target="_blank" href="a&quot;b">uno</a>)");
}

TEST_F(Edit, MarkupLosesNothingThatItsDialogDoesNotKnow)
{
    struct Case {
        std::string options, text, command, expected;
    };
    const Case cases[] = {
        {"", R"(Ver en <a href="x" title="T">la web</a>.)", "3600\nclick 1000", ""},
        {"", R"(<a href="mailto:a@b.es">a</a>)", "3600\nclick 1000", ""},
        {"", R"(<img src="https://a.es/a.png" alt="A" />)", "3601\nclick 1000", ""},
        {"", R"(<a href="x"><img src="***RUTAIMG***a.png" width="5" /></a>)", "3601\nclick 1000", ""},
        {"c12", "abcdefghij", "3585\nclick 1000", ""},
        {"c17", "abcdefghij", "3585", "<b>abcdefghij</b>"},
    };
    for (const Case& c : cases) {
        open("1 11:ESM1" + c.options + ",," + "\n1 12:E");
        form.set_child_text(11, c.text);
        play("click 11\nsend 11 273 177\nsend 11 273 " + c.command);
        EXPECT_EQ(form.get_child_text(11), c.expected.empty() ? c.text : c.expected);
    }
}

TEST_F(Edit, TheEnlargedEditorKeepsToTheField)
{
    open("1 11:Ec5m3,'123'");
    EXPECT_EQ(play("click 11\nkey ctrl+F9\nkey ctrl+end\ntype a4b56\nclick 1000"), "11=12345 ");
}

TEST_F(Edit, AnEntryGoesOnAfterADialogOfItsField)
{
    open("1 11:E 12:E");
    const std::pair<std::string, std::string> cases[] = {
        {"right-click 11\nmenu Calculadora", "abc"},
        {"key ctrl+F9", "abc"},
    };
    for (const auto& [opening, text] : cases) {
        form.set_child_text(11, "");
        script("click 11\ntype ac\nkey left\n" + opening);
        then([&] { EXPECT_EQ(form.reports, "") << opening; });
        EXPECT_EQ(play("key escape\ntype b\nkey tab"), "11=" + text + " ") << opening;
    }
}

TEST_F(Edit, ALongTextShowsItsBeginningAndAWrappedLineItsEnd)
{
    open("1 11:E,'Construcciones y Contratas del Norte, S. A.'\n"
         "1 12:EM,'La casa tiene una puerta grande y una ventana'",
         {200, 120});
    EXPECT_EQ(control<CvenE>(11).box().position_at({3, 5}), 0u);
    play("click 12 20 5\nkey end");
    const std::size_t caret = control<CvenE>(12).box().selection().end;
    EXPECT_LT(caret, 40u);
    EXPECT_EQ(control<CvenE>(12).get_text()[caret], ' ');
    play("key end");
    EXPECT_EQ(control<CvenE>(12).box().selection().end, caret);
}

TEST_F(Edit, AnImageGoesInOnlyWithItsCopy)
{
    struct Case {
        std::string folder, steps, markup, kept;
    };
    const Case cases[] = {
        {"", "click 1000", R"(<img src="***RUTAIMG***a.png" />)", "new"}, // replace it
        {"", "click 1001\nclick 1001", "", "old"},                        // do not, and cancel
        {"a.png", "click 1000\nclick 1001", "", "old"},                   // no folder: an error
    };
    for (const Case& c : cases) {
        TemporaryFolder images, elsewhere;
        images.write("a.png", "old");
        html_images_folder() = images / c.folder;
        open("1 11:EM1");
        play("send 11 273 3601\nclick 145\nchoose " + elsewhere.write("a.png", "new") + "\nclick 1000\n" +
             c.steps);
        html_images_folder().clear();
        EXPECT_EQ(images.read("a.png"), c.kept) << c.steps;
        EXPECT_EQ(form.get_child_text(11), c.markup) << c.steps;
    }
}

TEST_F(Edit, ASuggestionIsReportedOnceAndSwallowsNoLaterEntry)
{
    open("1 11:EL1\n1 12:E\n1 13:S,'etiqueta'");
    form.handler = [](EventMessage& event) {
        auto* request = event.record<SuggestionRequest>();
        if (!request || request->text != "Ma")
            return pass_on;
        request->suggestions = {"Madrid", "Málaga"};
        return handled;
    };
    play("click 11\ntype Ma\nwait 1000");
    ASSERT_TRUE(control<CvenE>(11).suggestion_list_open());
    EXPECT_EQ(play("key down\nkey enter\nkey tab"), "11=Madrid  ");
    EXPECT_FALSE(control<CvenE>(11).suggestion_list_open());
    EXPECT_EQ(play("click 11\nkey end\ntype x\nwait 1000\nkey tab"), "11=Madrid x ");

    play("click 11\nkey ctrl+a\ntype Ma\nwait 1000");
    ASSERT_TRUE(control<CvenE>(11).suggestion_list_open());
    play("click 13");
    EXPECT_FALSE(control<CvenE>(11).suggestion_list_open());
    EXPECT_EQ(form.get_child_text(11), "Ma");
    EXPECT_EQ(play("type x\nkey backspace\naway"), "11=Ma ");
}

TEST_F(Edit, ItsFormMayCloseWhileItReports)
{
    open("1 11:Ev\n1 12:E");
    form.handler = [&](EventMessage& event) {
        if (event.message == message::value)
            form.close();
        return pass_on;
    };
    EXPECT_EQ(play("click 11\ntype a"), "11=a ");
    EXPECT_FALSE(form.is_open());
}

} // namespace
} // namespace forms
