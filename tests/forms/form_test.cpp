#include "canvas/pictures.hpp"
#include "core/error_record.hpp"
#include "forms/container.hpp"
#include "forms/dialogs.hpp"
#include "forms/form_fixture.hpp"
#include "forms/lists/list.hpp"
#include "forms/menu.hpp"
#include "forms/utilities.hpp"
#include "window/script_steps.hpp"

#include <random>

namespace forms {
namespace {

using Forms = FormTest;

TEST_F(Forms, AModalFormEndsInEveryWay)
{
    open("1 10:B B");
    form.focus_child(11);
    const std::pair<const char*, int> cases[] = {{"click 21", 21},         {"key escape", -3},
                                                 {"send 0 274 61536", -2}, {"send 0 16 0", -1},
                                                 {"click 22", -4},         {"", -1}};
    for (auto [steps, answer] : cases) {
        RecordingForm modal;
        modal.handler = [&](EventMessage& event) {
            if (event.message == message::value && event.id == 22)
                modal.close();
            else if (event.message == message::value)
                this_desktop().answer = form.window().is_enabled() ? 0 : event.id;
            return pass_on;
        };
        modal.create(form.window(), "P", "modal", "1 21:B B");
        script(steps);
        EXPECT_EQ(modal.run_modal(), answer) << steps;
        EXPECT_TRUE(form.window().is_enabled());
        EXPECT_EQ(std::pair(focused_id(), this_desktop().answer), std::pair(11, 0)) << steps;
    }
    EXPECT_TRUE(this_desktop().is_quitting());
}

TEST_F(Forms, NoneOpensInTheNoWindowMode)
{
    core::set_no_window_mode(true);
    EXPECT_EQ(form.create({}, "Oc", "dia", "1 10:S"), 1);
    EXPECT_EQ(core::last_error().message, "MODO no ventana : dia");
    EXPECT_EQ(form.run_modal(), 0);
    form.close();
    EXPECT_TRUE(core::state_store().keys("").empty());
    core::set_no_window_mode(false);
}

TEST_F(Forms, RememberPlaceContentsAndPage)
{
    const char* layout = "1 10:E BC 5:TN\n5 20:T T";
    open(layout, {310, 220}, "Oc");
    play("type a|b\nclick 11\nclick 20007");
    form.opacity = 60;
    open(layout, {}, "Oc");
    EXPECT_EQ(form.placement_text(), "100 100 310 220");
    EXPECT_EQ(form.window().frame().opacity, 153);
    EXPECT_EQ(form.get_child_text(10), "a:b");
    EXPECT_EQ(form.get_child_check(11), 1);
    EXPECT_EQ(form.open_pages, std::vector{21});
    control<CvenT>(5).set_page_hidden(21, true);
    EXPECT_EQ(form.open_pages, std::vector{20});

    form.close();
    core::state_set_window_rect("test", {5000, 900, 5400, 1200});
    open(layout, {}, "O");
    EXPECT_EQ(form.placement_text(), "0 724 400 300");

    open("1 10:E", {}, "O");
    form.close();
    open("1 10:E E E", {}, "O");
    EXPECT_EQ(form.window().rect().height(), form.inner_h) << "it has grown, and nobody could enlarge it";

    open("1 10:S,'Obra' E", {40, 100}, "O");
    open("1 10:S,'Obra' E", {}, "O");
    EXPECT_EQ(form.window().rect().width(), 40) << "the user wants it so";
    open("1 10:S,'Dirección de la obra' E", {}, "O");
    EXPECT_EQ(form.window().rect().width(), -form.inner_w) << "its captions are longer now";
}

TEST_F(Forms, OpenWholeOnALargerScreen)
{
    struct : window::HeadlessPresenter {
        int width = 0;
        Rect screen() override { return {0, 0, width, 600}; }
    } other;
    this_desktop().set_presenter(&other);
    for (int width : {400, 900}) {
        other.width = width;
        open("1 10:S,,700 E", {}, "O");
        EXPECT_EQ(form.window().rect().width(), std::min(width, -form.inner_w));
    }
    this_desktop().set_presenter(&presenter);
}

TEST_F(Forms, AColumnScrollsAndTheThumbFollows)
{
    open("1 10:B,,,100 B,,,100 B,,,100", {100, 100}, "Om0s2v");
    EXPECT_EQ(place_of(10).width(), 100 - scroll_bar_thickness);
    play("click 1 90 75");
    EXPECT_EQ(control(11).window().rect().top, -1);
    play("drag 1 90 50 90 500");
    EXPECT_EQ(control(12).window().rect().top, 0);
    play("key shift+tab");
    EXPECT_EQ(control(10).window().rect().top, 0) << "the focus is in view";
}

TEST_F(Forms, AColumnOfGroupsScrollsToTheFocus)
{
    open("1 5:TV TV TV\n5 10:E,,,100\n6 11:EM\n7 12:E,,,100", {100, 120}, "Om0s2v");
    play("click 10\nkey tab\nkey tab");
    EXPECT_EQ(focused_id(), 12);
    const Rect view = form.window().screen_rect();
    EXPECT_EQ(control(12).window().screen_rect().united(view), view);
}

TEST_F(Forms, AFoldedPanelReportsItsFieldAndPassesTheFocusOn)
{
    const std::function<void()> folds[] = {
        [&] { control(5).set_hidden(true); },
        [&] { control<CvenT>(6).collapse_child(&control(5).window(), true); },
        [&] { form.show_child(5, false); },
    };
    for (const std::function<void()>& fold : folds)
        for (const char* key : {"ctrl+F1", "shift+F1"}) { // which may be what folds it
            open("1 4:TN 12:E 13:B,'&b'\n4 6:TV TV\n6 5:TV\n5 10:E E");
            script("click 10\ntype a\nkey " + std::string{key});
            then(fold);
            EXPECT_EQ(play("type b\nkey tab"), "10=a 12=b ") << key;
        }
}

// "0" is refused with a message, and "1" accepted with one.
TEST_F(Forms, ARefusedEntryStopsTheCommandAfterIt)
{
    Cmenu menu;
    menu.add_item(40, "&Guardar");
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"1", "click 12\nkey enter", "11=1 12=0 "},
        {"1", "key F1\nkey enter\nkey F1", "11=1 1000=0 "},
        {"0", "click 12\nkey enter\nclick 12\nkey enter", "11=0 11=0 "},
        {"0", "click 13\nkey enter\nkey backspace\ntype 2\nclick 13", "11=0 11=2 13=1 "},
        {"0", "key enter\nkey enter\nclick 12\nkey enter", "11=0 11=0 "},
        {"0", "key F1\nkey enter\nkey F1\nkey enter", "11=0 11=0 "},
        {"0", "key alt+g\nkey enter\nkey alt+g\nkey enter", "11=0 11=0 "},
        {"0", "click 1001\nkey enter", "11=0 1001=0 "},
        {"0", "key tab\nkey enter\nclick 1001", "11=0 1001=0 "},
        {"2", "key alt+g", "11=2 40=0 "},
        {"2", "click 14", "11=2 14=0 "},
        {"0", "click 14\nkey enter", "11=0 "},
    };
    form.handler = [&](EventMessage& event) {
        if (event.message != message::value || event.id != 11 || event.text() == "2")
            return pass_on;
        show_information(form.window(), "Aviso", "Cantidad");
        if (event.text() == "0")
            form.focus_child(11);
        return handled;
    };
    for (const auto& [typed, steps, reports] : cases) {
        open("1 11:E 12:B BCb0 Bf0 1000:PAC PCA");
        form.set_menu(&menu);
        EXPECT_EQ(play("click 11\ntype " + std::string{typed} + "\n" + steps), reports) << steps;
        form.close();
    }
}

TEST_F(Forms, ARefusedEntryKeepsItsRecord)
{
    form.handler = [&](EventMessage& event) {
        if (event.message != message::value || event.id != 11)
            return pass_on;
        form.focus_child(11);
        return handled;
    };
    for (const char* steps : {"click 12 5 30", "click 12 5 30\nclick 12 5 30", "click 13", "right-click 14",
                              "middle-click 14", "key ctrl+tab\nkey ctrl+tab", "click 20008"})
    {
        open("1 11:E 12:L,'a|b|c' 13:C,'Madrid|Sevilla' 14:EJ1 6:TN\n6 20:T,'Uno' T,'Dos'");
        control<CvenL>(12).select(0);
        const std::string reports = play("click 11\ntype 0\n" + std::string{steps});
        EXPECT_EQ(reports.find_first_not_of("11=0 "), reports.npos) << steps << ": " << reports;
        EXPECT_EQ(control<CvenL>(12).get_selection(), 0) << steps;
        EXPECT_EQ(this_desktop().topmost(), &form.window()) << steps;
        EXPECT_EQ(focused_id(), 11) << steps;
        form.close();
    }
}

TEST_F(Forms, ALetterPressesOnlyWhatIsSeenAndNobodyElseTakesIt)
{
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"1 10:C,'Abierto|Borrador' 11:B,'&Borrar'", "key tab\nkey shift+tab\nkey b", "10=1 "},
        {"1 10:L,'Abierto|Borrador' 11:B,'&Borrar'", "click 10\nkey b", ""},
        {"1 10:L 11:B,'&Cerrar'", "click 10\nkey c\nkey ctrl+c", "11=0 "},
        {"1 10:L 11:BCb0,'&Urgente' BRb0,'&Tarde'", "click 10\nkey u\nkey t", "11=1 12=1 "},
        {"1 10:L 5:TN\n5 20:TV,'1' 21:TV,'2'\n20 11:B,'&Ver'\n21 12:B,'&Ver'", "click 20007\nclick 10\nkey v",
         "5=21 12=0 "},
    };
    for (const auto& [layout, steps, reports] : cases) {
        open(layout);
        EXPECT_EQ(play(steps), reports) << layout;
        form.close();
    }
}

TEST_F(Forms, WhoWasRefusedCanTurnToAnotherForm)
{
    form.handler = [&](EventMessage& event) {
        if (event.message != message::value)
            return pass_on;
        form.focus_child(11);
        return handled;
    };
    open("1 11:E B");
    EXPECT_EQ(play("click 11\ntype 0\nclick 12"), "11=0 ");
    Cven list;
    list.create({}, "O", "list", "1 10:E");
    list.show();
    EXPECT_EQ(play("type a"), "");
    EXPECT_EQ(list.get_child_text(10), "a");
    this_desktop().activate(&form.window());
    EXPECT_EQ(play("click 12"), "11=0 ");
}

TEST_F(Forms, AMessageEndsTheDragThatOpenedIt)
{
    open("1 11:E E 13:L,'a|b|c|d|e|f'");
    form.handler = [&](EventMessage& event) {
        if (event.is_command(notification::selection_changed) ||
            (event.message == message::value && event.id == 11))
            show_information(form.window(), "Aviso", "Código incorrecto");
        return pass_on;
    };
    play("click 11\ntype mal\nclick 12\nkey enter\ntype nuevo");
    EXPECT_EQ(form.get_child_text(12), "nuevo");
    play("click 13 20 20\nkey enter\nmove 13 20 60");
    EXPECT_EQ(control<CvenL>(13).get_selection(), 1);
}

TEST_F(Forms, AnotherProgramTakesTheFocusAndGivesItBack)
{
    open("1,TH 10:C,'Madrid|Sevilla' 11:E 12:S,'etiqueta'");
    EXPECT_EQ(play("click 11\ntype hola\nkey left\naway\ntype y\nkey tab"), "11=hola 11=holya ");
    for (const char* turn : {"away", "click 12"}) {
        play("click 10");
        EXPECT_NE(this_desktop().topmost(), &form.window());
        play(turn);
        EXPECT_EQ(this_desktop().topmost(), &form.window()) << turn;
    }
    this_desktop().activate(nullptr);
    EXPECT_EQ(owner_window(), &form.window());
}

TEST_F(Forms, ControlTabLeavesAFieldInWhichTabTypes)
{
    open("1 11:EMt1 12:E");
    EXPECT_EQ(play("click 11\ntype a\nkey tab\nkey ctrl+tab\ntype b\nkey tab"), "11=a\t 12=b ");
}

TEST_F(Forms, MenusAreWorkedByMouseAndKeys)
{
    Cmenu menu;
    menu.add_item(1, "&Abrir");
    menu.add_separator();
    menu.add_item(2, "&Borrar").enabled = false;
    menu.add_submenu(3, "&Más").add_item(4, "Copiar\tCtrl+C");
    open("1 10:S E");
    const std::pair<const char*, int> cases[] = {
        {"click 1", 1},         {"key a", 1},
        {"key alt+a", 1},       {"key b\nclick 2\nkey escape", 0},
        {"move 3\nclick 4", 4}, {"key down\nkey down\nkey right\nkey enter", 4},
        {"click 10", 0},        {"", 0}};
    for (auto [steps, chosen] : cases) {
        script(steps);
        EXPECT_EQ(menu.choose(form.window(), {0, 0}), chosen) << steps;
        play();
    }
    form.set_menu(&menu);
    EXPECT_EQ(play("click 11\nkey alt+m\nclick 4"), "4=0 ");
    form.close();
}

TEST_F(Forms, AMenuAsHighAsTheScreenScrolls)
{
    Cmenu menu;
    for (int id = 1; id <= 200; ++id)
        menu.add_item(id, "Obra " + std::to_string(id));
    open("1 10:S");
    for (auto [steps, chosen] : {std::pair{"key up\nkey enter", 200}, {"wheel 0 -1000\nclick 200", 200}}) {
        script("");
        then([] { EXPECT_LE(this_desktop().topmost()->rect().height(), screen_height()); });
        script(steps);
        EXPECT_EQ(menu.choose(form.window(), {0, 0}), chosen) << steps;
        play();
    }
}

TEST_F(Forms, ColoursAreReadFromHexadecimalTexts)
{
    EXPECT_EQ(parse_hex_color("FF800011"), canvas::rgb(255, 128, 17));
    EXPECT_EQ(parse_hex_color("FF800"), 0u);
    EXPECT_EQ(format_hex_width(255, 6), "0000FF");
}

constexpr std::string_view every_control = "1,2:TH 10:E 11:EMA1L1J1 12:CL,'a|b' 13:CD,'a|b'\n"
                                           "1 3:TN 14:D 4:TVv\n"
                                           "3 5:TH,'a' 6:TV,'b'\n"
                                           "5 15:LM,'a|b|c' 16:DV 17:GD\n"
                                           "6 18:O 19:Y 20:W 21:Z N 22:AV 23:WEBV\n"
                                           "4 24:B,'&a' 25:BCb0 26:BRb0 27:Sr 1000:PAC";

// Handlers rebuild, hide and close what is being used. No step may crash or hang, and what was painted bit
// by bit must be what a whole repaint gives.
TEST_F(Forms, SurviveRandomSteps)
{
    std::mt19937 random{7};
    auto below = [&](int limit) { return static_cast<int>(random() % limit); };
    auto handler = [&](Cven& owner, EventMessage& event) {
        if (event.message == message::paint || event.message == message::size || below(60) != 0)
            return pass_on;
        if (const int choice = below(5); choice == 0)
            owner.close();
        else if (choice == 1)
            owner.enable_child(10 + below(18), below(2));
        else if (choice == 4)
            show_information(owner.window(), "Aviso", "a");
        else
            owner.rebuild_container(choice == 2 ? content_id : 2,
                                    choice == 2 ? every_control : "0 10:E 12:CL,'a'");
        return pass_on;
    };
    constexpr const char* keys[] = {"tab", "enter",    "space", "down", "up",    "escape",
                                    "a",   "ctrl+tab", "F1",    "F12",  "delete"};
    int steps_left = 10000;
    std::function<void()> step = [&] {
        if (--steps_left > 0)
            then(step); // also for a message that this one opens
        if (open_forms().empty()) {
            auto made = std::make_unique<RecordingForm>();
            made->create({}, "Os2", "random", every_control);
            made->handler = [&, owner = made.get()](EventMessage& event) { return handler(*owner, event); };
            made->show(false);
            made->window().move({0, 0, 400, 400});
            if (RecordingForm* kept = keep_open(std::move(made)))
                kept->show();
        } else if (steps_left % 50 == 0) {
            const canvas::Bitmap before = picture();
            this_desktop().topmost()->invalidate();
            EXPECT_TRUE(before == picture()) << steps_left;
        } else {
            const Size size = this_desktop().topmost()->rect().size();
            const std::string point =
                core::text_printf(" %d %d", below(size.width + 1), below(size.height + 1));
            const std::string choices[] = {"click 0" + point,
                                           "click 0" + point,
                                           "right-click 0" + point,
                                           "move 0" + point,
                                           "drag 0" + point + " 90 " + std::to_string(below(500)),
                                           "wheel 0" + std::string{below(2) ? " 1" : " -1"},
                                           "away",
                                           "key " + std::string{keys[below(std::size(keys))]},
                                           "type ñ*"};
            if (const int choice = below(static_cast<int>(std::size(choices)) + 1); choice == 0)
                presenter.add_steps("wait 600");
            else
                EXPECT_TRUE(window::play_input_step(choices[choice - 1]));
        }
    };
    then(step);
    play();
    EXPECT_EQ(steps_left, 0);
    this_desktop().close_all();
}

} // namespace
} // namespace forms
