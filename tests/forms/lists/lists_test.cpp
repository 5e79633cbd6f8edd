#include "drawing/interface_style.hpp"
#include "forms/form_fixture.hpp"
#include "forms/lists/combo.hpp"
#include "forms/lists/list.hpp"
#include "forms/lists/outline.hpp"
#include "forms/utilities.hpp"

namespace forms {
namespace {

struct Lists : FormTest {
    CvenL& open_list(std::string options, int rows)
    {
        open("1 11:L" + options + "\n1 12:S", {200, 400});
        std::vector<std::string> texts;
        for (int row = 0; row < rows; ++row)
            texts.push_back("fila " + std::to_string(row));
        control<CvenL>(11).set_items(texts, -1);
        return control<CvenL>(11);
    }

    void click_row(std::string keys, int row)
    {
        play(core::text_printf("wait 1000\n%sclick 11 20 %d", keys,
                               control<CvenL>(11).box().row_area(row).top + 3));
    }
};

TEST_F(Lists, RememberTheOrderOfTheirSelection)
{
    CvenL& list = open_list("M", 20);
    list.set_companion(12, 0);
    for (int row : {5, 2, 8})
        click_row("ctrl+", row);
    EXPECT_EQ(*list.selected_rows(), (std::vector{5, 2, 8}));
    EXPECT_EQ(form.get_child_text(12), "6 3 9 / 20");
    click_row("", 8);
    click_row("shift+", 6);
    EXPECT_EQ(*list.selected_rows(), (std::vector{8, 7, 6}));
}

TEST_F(Lists, SelectAllLeavesOutTheLastRowUnlessAsked)
{
    for (const auto& [options, selected] : {std::pair{"M", 4u}, {"MF", 5u}}) {
        CvenL& list = open_list(options, 5);
        click_row("", 0);
        play("key ctrl+a");
        EXPECT_EQ(list.selected_rows()->size(), selected) << options;
    }
}

TEST_F(Lists, AComboBoxWithoutTheFocusPassesTheWheelOn)
{
    open("1 10:E\n1 11:C,'Madrid|Sevilla|Bilbao',,60 12:E,,,200", {200, 100}, "Om0s2v");
    EXPECT_EQ(play("click 10\nwheel 11 -1"), "");
    EXPECT_LT(control(11).window().rect().top, control(11).y);
    EXPECT_EQ(play("click 11\nkey escape\nwheel 11 -1"), "11=0 ");
}

TEST_F(Lists, WhatIsTypedIntoAComboBoxIsNoneOfItsRows)
{
    open("1 11:CD,'Madrid|Sevilla|Bilbao' 12:E");
    EXPECT_EQ(play("click 12\nkey shift+tab\nkey down\nkey ctrl+a\ntype s"), "11=0 ");
    EXPECT_EQ(form.get_list_selection(11), -1);
    EXPECT_EQ(play("key down\nkey ctrl+a\ntype otra\nkey alt+down\nkey escape"), "11=1 ");
    EXPECT_EQ(form.get_child_text(11), "otra");
}

TEST_F(Lists, ARowOfAnOpenComboBoxEndsTheEntryElsewhere)
{
    open("1 12:E 11:CS,'Madrid|Sevilla|Bilbao',,100");
    EXPECT_EQ(play("click 12\ntype a\nclick 11 10 45\nkey down"), "12=a 11=1 11=2 ");
    form.handler = [&](EventMessage& event) {
        if (event.message != message::value || event.id != 12)
            return pass_on;
        form.focus_child(12);
        return handled;
    };
    EXPECT_EQ(play("click 12\ntype b\nclick 11 10 45\nclick 11 10 45"), "12=ab 12=ab ");
}

TEST_F(Lists, EscapeBringsBackTheChoiceOfAComboBox)
{
    open("1 11:C,'Madrid|Sevilla|Bilbao'");
    EXPECT_EQ(play("click 11\nkey down\nkey enter\nclick 11\nkey down\nkey down\nkey escape"),
              "11=0 11=1 11=2 11=0 ");
}

TEST_F(Lists, KeysOfTheFormTakeTheRowOfADroppedList)
{
    open("1 11:C,'Madrid|Sevilla|Bilbao' 12:E 1000:PAC");
    EXPECT_EQ(play("click 11\nkey down\nkey tab\ntype 7\nkey tab"), "11=0 12=7 ");
    EXPECT_EQ(play("click 11\nkey down\nkey F1"), "11=1 1000=0 ");
    EXPECT_EQ(this_desktop().topmost(), &form.window());
}

TEST_F(Lists, ADroppedListClosesWhenItsFieldIsScrolledAway)
{
    open("1 11:C,'Madrid|Sevilla',,60 12:E,,,200", {200, 100}, "Om0s2v");
    play("click 11");
    EXPECT_NE(this_desktop().topmost(), &form.window());
    play("wheel 12 -1");
    EXPECT_EQ(this_desktop().topmost(), &form.window());
}

TEST_F(Lists, ADroppedListStaysOnTheScreen)
{
    open("1 12:CW800,'a|b'");
    form.window().move(Rect::at({1000, 100}, {200, 100}));
    play("click 12");
    const Rect list = this_desktop().topmost()->rect();
    EXPECT_EQ(list.right, screen_width());
    const int row = drawing::interface_font(1).line_height();
    EXPECT_LT(list.height(), 3 * row); // no empty one

    struct : window::HeadlessPresenter {
        Rect screen() override { return {0, 0, 400, 150}; } // or one of large letters
    } small;
    this_desktop().set_presenter(&small);
    for (int top : {0, 100}) {
        open("1 12:C,'a|b|c|d|e|f|g|h|i|j|k'");
        form.window().move(Rect::at({0, top}, {200, 40}));
        small.add_steps("click 12");
        this_desktop().run_until([] { return false; });
        this_desktop().forget_quit();
        const Rect dropped = this_desktop().topmost()->rect();
        EXPECT_EQ(dropped.united(small.screen()), small.screen());
        EXPECT_GT(dropped.height(), 3 * row);
        form.close();
    }
    this_desktop().set_presenter(&presenter);
}

TEST_F(Lists, StepWithinTheirRows)
{
    CvenL& list = open_list("", 100);
    click_row("", 0);
    EXPECT_EQ(list.select_previous(), -1);
    play("key down\nkey down");
    EXPECT_EQ(list.get_selection(), 2);
    play("key end\nkey down");
    EXPECT_EQ(list.get_selection(), 99);
    EXPECT_LE(list.box().row_area(99).bottom, list.window().rect().height());
}

TEST_F(Lists, ARowIsDraggedToAnother)
{
    CvenL& list = open_list("", 5);
    list.set_drag_zone(20, 0);
    std::vector<int> drops;
    form.handler = [&](EventMessage& event) {
        if (event.is_command(notification::prepare_drag))
            drag_record().rows = {list.get_selection()};
        if (event.is_command(notification::drop))
            drops.push_back(drag_record().drop_row);
        return event.is_command(notification::drag) ? handled : pass_on;
    };
    play("drag 11 5 5 5 200\nwait 1000\ndrag 11 5 5 6 6\nwait 1000\ndrag 11 50 5 50 200");
    EXPECT_EQ(drops, std::vector{5}); // not onto itself, and not from outside the zone
}

TEST_F(Lists, ATipShowsWhatDoesNotFitUntilThePointerLeaves)
{
    open_list("", 5);
    form.handler = [](EventMessage& event) {
        if (auto* tip = event.record<TipRequest>())
            *tip = {.has_tip = true, .row = tip->row, .cell_width = 30, .text = "Movimiento de tierras"};
        return pass_on;
    };
    play("move 11 5 5\nwait 500");
    EXPECT_EQ(this_desktop().topmost(), &form.window());
    play("wait 700");
    EXPECT_NE(this_desktop().topmost(), &form.window());
    play("move 12\nwait 200");
    EXPECT_EQ(this_desktop().topmost(), &form.window());
}

TEST_F(Lists, AComboKnowsTheRecordOfEachRow)
{
    open("1 11:CLo");
    CvenC& combo = control<CvenC>(11);
    const ListRecord records[] = {
        {.key = "Z", .text = "Zamora"}, {.key = "A1", .text = "Ávila"}, {.key = "A2", .text = "Ávila"}};
    combo.set_records(records, 0);
    EXPECT_EQ(play("click 11\nkey down\nkey down\nkey enter").substr(0, 3), "11=");
    EXPECT_EQ(combo.current_key(), "A2");
    combo.select_key("A1");
    EXPECT_EQ(combo.get_selection(), 1);
    combo.select_key("none");
    EXPECT_EQ(combo.current_key(), "");

    const std::string texts[] = {"other", combo.get_text(0), combo.get_text(1)};
    combo.set_items(texts, 0);
    EXPECT_EQ(combo.current_key(), "");
    combo.select_key("A1");
    EXPECT_EQ(combo.get_selection(), 2);
}

TEST_F(Lists, AnOutlineOpensAndClosesWholeBranches)
{
    open("1 2:Lo");
    OwningTreeOutline outline{form};
    for (int level : {1, 2, 3, 2, 1, 2})
        outline.rows.push_back({.text = std::to_string(outline.rows.size()), .level = level});
    for (int parent : {0, 1, 4})
        outline.rows[parent].has_children = true;
    auto shown = [&] {
        std::string texts;
        for (const OutlineRow& row : outline.shown)
            texts += row.text;
        EXPECT_EQ(control<CvenL>(2).count(), std::ssize(outline.shown));
        return texts;
    };
    outline.fill(outline.rows, TreeOutline::first_level);
    EXPECT_EQ(shown(), "04");
    outline.toggle_row(0);
    EXPECT_EQ(shown(), "0134");
    outline.expand_all(true);
    EXPECT_EQ(shown(), "012345");
    outline.toggle_row(0);
    EXPECT_EQ(shown(), "045");
}

} // namespace
} // namespace forms
