#include "canvas/pictures.hpp"
#include "forms/controls/progress_bar.hpp"
#include "forms/controls/tab_strip.hpp"
#include "forms/form_fixture.hpp"

namespace forms {
namespace {

using Controls = FormTest;

TEST_F(Controls, ReportWhatTheUserDoes)
{
    struct Case {
        const char *layout, *steps, *reports;
    };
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
    EXPECT_EQ(std::tuple(form.get_child_check(10), form.get_child_check(11), form.get_child_check(13)),
              std::tuple(0, 1, 1));
}

TEST_F(Controls, AButtonHintsAtItsKeyAfterASecond)
{
    open("1 1009:B,'&Abre'");
    auto hint = [&] { return window_text(WindowRef{form.window().find(0)}); };
    play("move 1009\nwait 900");
    EXPECT_EQ(hint(), "");
    play("wait 100");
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
    EXPECT_GT(place_of(11).left, 50);
}

TEST_F(Controls, ASplitterSharesTheWeightsAndRemembers)
{
    const char* layout = "1 9:SM,,,100 10:SM 11:Dp30 12:SM";
    open(layout, {100, 500});
    play("send 11 241 4000");
    EXPECT_EQ(place_of(10).height(), 99);
    play("drag 11 5 1 5 101");
    EXPECT_EQ(form.get_child_check(11), 6000);
    open(layout, {100, 500});
    play();
    EXPECT_EQ(place_of(10).height(), 198);
    play("drag 11 5 1 5 -900");
    EXPECT_EQ(core::state_get_int("venD", "test.11", -1), 0);
}

TEST_F(Controls, BarsKeepWithinTheirRange)
{
    open("1 10:O 11:Wb0,,102,12");
    EXPECT_EQ(form.send_to_child(10, message::set_value, 95), 90);
    EXPECT_EQ(form.send_to_child(10, message::set_value, -5), 0);
    auto& progress = control<CvenW>(11);
    progress.reset();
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
    EXPECT_EQ(strip.first_visible_tab(), 2);
    play("click 10 5 8");
    EXPECT_EQ(strip.first_visible_tab(), 0);
    strip.scroll_bar().set_range({.maximum = 5, .page = 10});
    strip.update_scroll_bar();
    EXPECT_EQ(strip.grip(), 394);
}

} // namespace
} // namespace forms
