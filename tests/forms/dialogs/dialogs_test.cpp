#include "core/files/file.hpp"
#include "forms/dialogs.hpp"

#include "core/error_record.hpp"
#include "core/system/help.hpp"
#include "database/com_error.hpp"
#include "forms/dialogs/date_selection.hpp"
#include "forms/dialogs/user_interface.hpp"
#include "forms/form_fixture.hpp"
#include "forms/utilities.hpp"
#include "temporary_folder.hpp"

namespace forms {
namespace {

struct Dialogs : FormTest {
    Dialogs() { core::set_user_interface(dialog_interface()); }
    ~Dialogs() override { core::set_user_interface({}); }

    void expect_text(int id, std::string text)
    {
        then([=] { EXPECT_EQ(open_forms().back()->get_child_text(id), text); });
    }
};

TEST_F(Dialogs, AnswerTheQuestionsOfTheCore)
{
    for (const auto& [step, answer] : {std::pair{"click 1000", 0},
                                       {"click 1001", 1},
                                       {"key tab\nkey enter", 1},
                                       {"key escape", +modal_answer::escape}})
    {
        script("");
        expect_text(201, "¿Borrar l´obra 12:B\\");
        expect_text(1001, "No");
        script(step);
        EXPECT_EQ(core::ask_question("Obras", "¿Borrar l'obra 12:B\\"), answer) << step;
        EXPECT_TRUE(open_forms().empty());
    }
}

TEST_F(Dialogs, ALongMessageShowsItsTextAndItsButtons)
{
    for (const char* separator : {"\r\n", " "}) {
        std::string text;
        for (int word = 0; word < 90; ++word)
            text += std::string{"palabra"} + separator;
        script("");
        then([] {
            Cven& message = *open_forms().back();
            EXPECT_LE(message.find_by_id(1000)->window().screen_rect().bottom, screen_height());
            EXPECT_NE(message.get_child_text(201).find('\n'), std::string::npos);
        });
        script("click 1000");
        EXPECT_EQ(show_information({}, "Aviso", text), 0);
    }
}

TEST_F(Dialogs, AQuestionFitsASmallScreen)
{
    struct : window::HeadlessPresenter {
        Rect screen() override { return {0, 0, 480, 400}; }
    } small;
    this_desktop().set_presenter(&small);
    std::string text;
    for (int word = 0; word < 20; ++word)
        text += "palabra ";
    small.add_step([] {
        const Rect shown = open_forms().back()->find_by_id(201)->window().screen_rect();
        EXPECT_EQ(shown.united({0, 0, 480, 400}), (Rect{0, 0, 480, 400}));
        EXPECT_GE(shown.width(), open_forms().back()->find_by_id(201)->inner_w);
    });
    small.add_steps("click 1000");
    EXPECT_EQ(core::ask_question("Obras", text), 0);
    this_desktop().set_presenter(&presenter);
}

TEST_F(Dialogs, ATypedTextReplacesTheProposal)
{
    std::string entry = "antes";
    script("type ahora\nclick 1001");
    EXPECT_EQ(ask_text({}, "Nombre", "Escriba", entry), 1);
    EXPECT_EQ(entry, "ahora");

    script("type 3\nclick 1000");
    EXPECT_EQ(core::user_interface().ask_text("Unidades", "Escriba", "1"), "3");
    script("type 3\nclick 1001");
    EXPECT_EQ(core::user_interface().ask_text("Unidades", "Escriba", "1"), std::nullopt);
}

TEST_F(Dialogs, AnErrorOutlivesADialogThatIsRefused)
{
    core::set_no_window_mode(true);
    core::error_text("sin disco");
    EXPECT_EQ(show_last_error(), -1);
    EXPECT_EQ(core::last_error().message, "sin disco");
    EXPECT_EQ(ask_question({}, "", "¿Seguir?"), 0);
}

TEST_F(Dialogs, ShowAFailedStatementAndAFaultOfTheDatabaseWhole)
{
    const std::string statement = "SELECT cod, res FROM con WHERE cod = 'l''obra' AND tip = 42 ORDER BY cod";
    expect_text(201, "Error SQL");
    expect_text(300, statement);
    script("click 1000");
    EXPECT_EQ(core::show_error(statement), -1);

    expect_text(201, "no such table\r\ncon");
    script("click 1000");
    EXPECT_EQ(database::show_com_error({ado::ErrorCode::other, "it's me", "no such table"}, "open", "con"),
              -1);
    EXPECT_FALSE(presenter.has_steps());
}

TEST_F(Dialogs, WorkIsInterruptedOnlyWhenTheUserConfirms)
{
    core::ProgressScope outer{"Importa"};
    {
        core::ProgressScope inner{"Lee"};
        EXPECT_EQ(core::progress_text("uno"), 0);
    }
    ASSERT_EQ(open_forms().size(), 1u);
    EXPECT_EQ(open_forms().back()->get_child_text(300), "uno");
    core::progress_text(std::string(400, 'w'));
    EXPECT_EQ(open_forms().back()->window().rect().left, 0);
    script("meanwhile click 1000\nclick 1001");
    EXPECT_EQ(core::progress_text("dos"), 0);
    open_forms().back()->window().post(message::system_command, window::close_box);
    EXPECT_EQ(core::progress_text("dos"), 0);
    EXPECT_EQ(open_forms().size(), 1u);
    script("meanwhile click 1000\nclick 1000");
    EXPECT_EQ(core::progress_text("tres"), 1);
    EXPECT_EQ(core::last_error().message, "Proceso interrumpido");
    EXPECT_EQ(outer.end(), 1);
    EXPECT_TRUE(open_forms().empty());
}

TEST_F(Dialogs, ADateIsAlwaysOneOfTheCalendar)
{
    struct Case {
        int before;
        const char* steps;
        int answer, after;
    };
    const Case cases[] = {
        {20240115, "click 2122\nclick 1000", 20240103, 20240103},
        {20240115, "click 2122\nclick 1001", 0, 20240115},
        {20240229, "click 2102\nclick 1000", 20250228, 20250228},
        {20240131, "click 2100\nkey down\nkey enter\nclick 1000", 20240229, 20240229},
        {20240229, "key right\nkey enter", 20240301, 20240301},
        {20240103, "key up\nkey left\nclick 1000", 20231226, 20231226},
        {20240117, "key tab\nkey enter", 20240117, 20240117},
        {20240115, "click 2101\nkey ctrl+a\ntype 28\nclick 2122\nclick 1000", 20280103, 20280103},
    };
    for (const Case& c : cases) {
        last_chosen_date() = c.before;
        script(c.steps);
        EXPECT_EQ(core::user_interface().choose_date(), c.answer) << c.steps;
        EXPECT_EQ(last_chosen_date(), c.after) << c.steps;
    }
}

TEST_F(Dialogs, AFileGetsTheExtensionOfTheOnlyFilter)
{
    TemporaryFolder folder;
    const FileQuestion question{.title = "Guarda", .filter = "Ficheros PDF (*.pdf)|*.pdf|"};
    std::string path;
    ASSERT_EQ(core::file_write(folder / "Contrato.pdf", "which the user is asked about"), 0);
    for (auto [typed, saved] : {std::pair{"Oferta 14.03.2027", "Oferta 14.03.2027.pdf"},
                                {"CONTRATO", "Contrato.pdf"},
                                {"Reformas S.L", "Reformas S.L.pdf"},
                                {"Carta Sr. Gil", "Carta Sr. Gil.pdf"},
                                {"a.PDF", "a.PDF"},
                                {"a", "a.pdf"}})
    {
        script("choose " + folder / typed);
        EXPECT_EQ(choose_file_to_save(question, path), 0);
        EXPECT_EQ(path, folder / saved);
    }
    EXPECT_EQ(choose_file_to_save(question, path), 1);
    EXPECT_EQ(path, folder / "a.pdf");
    script("choose " + folder / "a.txt" + "\nclick 1000");
    EXPECT_EQ(choose_file_to_save(question, path), -1);
    ASSERT_EQ(core::file_write(folder / "b", "b"), 0);
    script("choose " + folder / "b" + "\nclick 1000");
    EXPECT_EQ(choose_file_to_open(question, path), -1);
}

} // namespace
} // namespace forms
