/*
 * These tests open small forms from a layout string, play the steps of a user with mouse, keys and
 * waiting, and compare what the controls report, where they stand or how they are drawn. A report
 * reads number=value, in the order the events came. Pictures are compared whole or sketched as one
 * letter per pixel. The last part builds a tiny AVI clip byte by byte and plays it, whole and
 * damaged.
 */
#include "canvas/pictures.hpp"
#include "core/files/file.hpp"
#include "core/files/little_endian.hpp"
#include "forms/controls/animation.hpp"
#include "forms/controls/progress_bar.hpp"
#include "forms/controls/tab_strip.hpp"
#include "forms/form_fixture.hpp"
#include "forms/tooltip.hpp"
#include "forms/utilities.hpp"
#include "temporary_folder.hpp"

namespace forms {
namespace {

using Controls = FormTest;

TEST_F(Controls, ReportWhatTheUserDoes)
{
    struct Case {
        const char *layout, *steps, *reports;
    };
    // A step that does nothing leaves no report, so the count matters as much as the values. The
    // check box gets three steps and gives two reports: enter is ignored, space ticks it and the
    // click clears it. With two fields and a button, each enter reports and moves on, until the
    // third presses the button.
    const Case cases[] = {
        {"1 10:B,'a'", "click 10\nclick 10\nkey space\nkey enter", "10=0 10=0 10=0 10=0 "},
        {"1 10:B,'a'", "drag 10 5 5 5 90\nright-click 10", ""},
        {"1 10:Ba0,'a'", "click 10", ""},
        {"1 10:BCb0,'a'", "key enter\nkey space\nclick 10", "10=1 10=0 "},
        {"1 10:B,'a' B,'&Dos' B,'c'", "key d\nkey up\nkey space", "11=0 12=0 "},
        {"1 10:B 1009:B 1016:B 1008:Ba0 1001:B", "key shift+F2\nkey ctrl+F1\nkey shift+F1\nkey F10",
         "1009=0 1016=0 "},
        // Tab reaches one button of a run, passes over what is read-only, and goes round.
        {"1 10:B B Ea0 BCb0", "key tab\nkey space\nkey tab\nkey space\nkey shift+tab\nkey space",
         "13=1 10=0 13=0 "},
        {"1 10:E E B", "type a\nkey enter\ntype b\nkey enter\nkey enter", "10=a 11=b 12=0 "},
        {"1 10:E Z", "type a\nclick 11\ntype b", "10=a "},
        {"1 5:TN\n5 10:T,'a' T,'b' T,'c'",
         "click 20007\nclick 20007\nkey ctrl+tab\nkey ctrl+tab\nkey ctrl+shift+tab", "5=11 5=12 5=10 5=12 "},
    };
    for (const Case& c : cases) {
        open(c.layout);
        EXPECT_EQ(play(c.steps), c.reports) << c.layout << " / " << c.steps;
    }
}

TEST_F(Controls, RadioButtonsExcludeOnlyTheirNeighbours)
{
    open("1 10:BRv1 BR S BRv1");
    play("click 11");
    // Button 11 clears 10, but 13 lies beyond the label between them and keeps its tick.
    EXPECT_EQ(std::tuple(form.get_child_check(10), form.get_child_check(11), form.get_child_check(13)),
              std::tuple(0, 1, 1));
}

TEST_F(Controls, AButtonHintsAtItsKeyAfterASecond)
{
    open("1 1009:B,'&Abre'");
    // The hint is looked up anew each time, because its window comes and goes.
    auto hint = [&] { return window_text(WindowRef{form.window().find(0)}); };
    play("move 1009\nwait 900");
    EXPECT_EQ(hint(), "");
    play("wait 100");
    // The key comes from the button's number, 1009, and the & that marks its letter is left out.
    EXPECT_EQ(hint(), "Abre (Cambio+F2)");
    play("move 1 5 150");
    EXPECT_EQ(hint(), "");
}

TEST_F(Controls, ALabelThatFollowsItsTextMakesRoom)
{
    open("1,TH 10:Se S");
    EXPECT_FALSE(control(10).window().is_shown());
    form.set_child_text(10, "a longer text");
    EXPECT_TRUE(control(10).window().is_shown());
    // The label was hidden while empty; now that it has a text, its neighbour has to move to the
    // right.
    EXPECT_GT(place_of(11).left, 50);
}

TEST_F(Controls, ASplitterSharesTheWeightsAndRemembers)
{
    const char* layout = "1 9:SM,,,100 10:SM 11:Dp30 12:SM";
    open(layout, {100, 500});
    play("send 11 241 4000");
    EXPECT_EQ(place_of(10).height(), 99);
    // A drag of 100 pixels is a fifth of the form's 500, so the position goes from 4000 to 6000.
    play("drag 11 5 1 5 101");
    EXPECT_EQ(form.get_child_check(11), 6000);
    open(layout, {100, 500});
    play();
    // Nothing was dragged since the form was opened again, so this height comes from the
    // remembered position.
    EXPECT_EQ(place_of(10).height(), 198);
    play("drag 11 5 1 5 -900");
    // Dragged far past the top it stops at 0, and that is stored; -1 would mean that nothing was.
    EXPECT_EQ(core::state_get_int("venD", "test.11", -1), 0);
}

TEST_F(Controls, BarsKeepWithinTheirRange)
{
    open("1 10:O 11:Wb0,,102,12");
    // The answer is the value that was kept, not the one that was asked for.
    EXPECT_EQ(form.send_to_child(10, message::set_value, 95), 90);
    EXPECT_EQ(form.send_to_child(10, message::set_value, -5), 0);
    auto& progress = control<CvenW>(11);
    progress.reset();
    // Half of the 9 cells is 4.5 and shows as 5, while 1 shows none. The largest int checks that
    // scaling the position does not overflow.
    for (auto [position, cells] : {std::pair{1, 0}, {50, 5}, {100, 9}, {INT32_MAX, 9}}) {
        progress.set_position(position);
        EXPECT_EQ(progress.cell_count(), cells) << position;
    }
}

TEST_F(Controls, ATabStripScrollsToItsTabsAndHidesAnIdleBar)
{
    open("1 10:Y", {400, 40});
    auto& strip = control<CvenTAB>(10);
    strip.set_tabs({"Hoja 1", "Hoja 2", "Hoja 3", "Hoja 4"});
    EXPECT_EQ(strip.grip(), 160);
    play("click 10 130 8");
    EXPECT_EQ(strip.current_tab(), 1);
    strip.select_tab(3);
    // Choosing the last tab scrolls only as far as needed to show it, so tab 2 comes first and not
    // tab 3.
    EXPECT_EQ(strip.first_visible_tab(), 2);
    play("click 10 5 8");
    EXPECT_EQ(strip.first_visible_tab(), 0);
    // A page longer than the range leaves nothing to scroll, so the bar hides and the grip moves
    // from 160 to the right edge.
    strip.scroll_bar().set_range({.maximum = 5, .page = 10});
    strip.update_scroll_bar();
    EXPECT_EQ(strip.grip(), 394);
}

TEST_F(Controls, LookOtherwiseAfter)
{
    struct Case {
        const char* layout;
        std::function<void()> change;
    };
    auto send = [&](int number, std::string text) {
        // The function runs after send has returned, so it keeps copies of the number and the
        // text.
        return [=, this] { form.send_to_child(10, number, 0, 0, text); };
    };
    const Case cases[] = {
        {"1 10:S,'a'", send(message::set_options, "j2")},
        {"1 10:B,'a'", send(message::set_font_letters, "n")},
        {"1 10:Bc255,'a'", [&] { form.enable_child(10, false); }},
        {"1 10:B,'a'", [&] { play("key space"); }},
        {"1 10:O", [&] { form.set_child_back_color(10, 0xFF); }},
        {"1 10:Y",
         [&] {
             control(10).window().send({.message = message::left_down, .point = {5, 5}});
         }},
    };
    for (const Case& c : cases) {
        open(c.layout);
        const canvas::Bitmap before = picture();
        // The change runs once the case's form is open, so it acts on that form and not on the one
        // before.
        c.change();
        EXPECT_NE(picture(), before) << c.layout;
    }
}

TEST_F(Controls, AHintStaysInsideItsForm)
{
    open("1 SM 10:B,'a'");
    show_hint(control(10).window(), "'primera'", 0, 0);
    show_hint(control(10).window(), "(segunda)", 290, 0);
    const Window& hint = *form.window().find(0);
    // The second hint has taken the place of the first, and its parentheses are not shown.
    EXPECT_EQ(hint.text(), "segunda");
    // It was asked for at 290, where it would stick out, so it is pushed back to the right edge
    // and ends just above the button.
    EXPECT_EQ(Point(hint.rect().right, hint.rect().bottom), Point(299, place_of(10).top - 1));
}

TEST_F(Controls, ATipShowsNoMarkInABoldLine)
{
    open("1 S");
    const std::shared_ptr<CvenTIP> tip = CvenTIP::create(form.window(), canvas::white);
    tip->show_text("\buno", Point{10, 10});
    const canvas::Bitmap marked_once = picture();
    // The first mark turns bold on and a second one must not appear as a character, so the picture
    // is the same as with one.
    tip->show_text("\b\buno");
    EXPECT_EQ(picture(), marked_once);
    tip->show_text("uno");
    EXPECT_NE(picture(), marked_once);
}

TEST_F(Controls, ARecolouredCellStaysSo)
{
    drawing::TransparentBitmap arrows{"TSDir"};
    auto drawn = [&](int cell, Colour colour) {
        canvas::Bitmap sheet = canvas::white_sheet(7, 7);
        const std::unique_ptr<canvas::Canvas> target = canvas::bitmap_canvas(sheet);
        Cdibdc context{*target};
        arrows.draw(context, sheet.bounds(), 7 * cell, colour);
        return canvas::sketch(sheet.part({0, 3, 7, 4}));
    };
    EXPECT_EQ(drawn(2, 0xFF00FF), ".rrrr..");
    // Asked for with colour 0, the cell still has the colour it was first given. Cell 3 was not
    // recoloured and keeps its own.
    EXPECT_EQ(drawn(2, 0), ".rrrr..");
    EXPECT_EQ(drawn(3, 0), ".oooo.o");
}

std::string chunk(std::string name, const std::string& content)
{
    core::append_little_endian(name, static_cast<std::uint32_t>(content.size()));
    // RIFF chunks start at even offsets, so odd content gets a zero byte that the length does not
    // count.
    return name + content + std::string(content.size() % 2, '\0');
}

// Ten frames a second of 4 × 1 pixels: white, red or black.
std::string clip_of(std::initializer_list<std::string> runs)
{
    auto numbers = [](std::initializer_list<std::uint32_t> values) {
        std::string bytes;
        for (std::uint32_t value : values)
            core::append_little_endian(bytes, value);
        return bytes;
    };
    // This is a bitmap header followed by its palette. 1 | 8 << 16 packs two 16-bit fields, one
    // plane and 8 bits per pixel. The three colours at the end are numbers 0, 1 and 2 in the
    // frames.
    const std::string format = numbers({40, 4, 1, 1 | 8 << 16, 1, 0, 0, 0, 3, 0, 0xFFFFFF, 0xFF0000, 0});
    const std::string stream = chunk("LIST", "strl" + chunk("strh", "vids") + chunk("strf", format));
    std::string frames = "movi";
    for (const std::string& frame : runs)
        frames += chunk("00dc", frame);
    return chunk("RIFF", "AVI " + chunk("LIST", "hdrl" + chunk("avih", numbers({100'000})) + stream) +
                             chunk("LIST", frames));
}

TEST_F(Controls, AnAnimationPlaysItsClipRoundAndRound)
{
    TemporaryFolder folder;
    // The second frame jumps over two pixels and runs beyond the edge.
    const std::string clip = clip_of({{1, 0, 3, 1}, {0, 2, 2, 0, 100, 2, 0, 1}});
    ASSERT_EQ(core::file_write(folder / "a.avi", clip), 0);
    open("1 10:AV", {6, 1});
    form.set_child_back_color(10, 0xFF0000);
    EXPECT_EQ(form.send_to_child(10, CAvi::open_clip, 0, 0, std::string{folder / "a.avi"}), 1);
    // The clip is 4 pixels wide in a control of 6, so one pixel of background stays on each side.
    // The first frame is one white pixel, which lets the background through, and three red. The
    // second leaves the first two as they were and paints black, of which only 2 of 100 pixels
    // fit. Then the clip starts again.
    for (const char* frame : {"oorrro", "oor##o", "oorrro"}) {
        EXPECT_EQ(canvas::sketch(picture()), frame);
        play("wait 100");
    }
    EXPECT_EQ(form.send_to_child(10, CAvi::open_clip, 0, 0, std::string{folder / "none.avi"}), 0);
    play("wait 100");
    // A clip that cannot be opened also takes away the one that was playing.
    EXPECT_EQ(canvas::sketch(picture()), "oooooo");

    // Every byte is spoiled in turn, and the clip is cut at every length. Refusing it and playing
    // it are both accepted; the test only asks that reading and advancing come through without a
    // crash.
    for (std::size_t i = 0; i < clip.size(); ++i) {
        std::string broken = clip;
        broken[i] = '\xFF';
        for (const std::string& bytes : {broken, clip.substr(0, i)})
            if (std::optional<canvas::Clip> read = canvas::Clip::read(bytes))
                read->advance();
    }
}

} // namespace
} // namespace forms
