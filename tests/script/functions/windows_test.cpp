#include "forms/form_fixture.hpp"
#include "script/script_fixture.hpp"

namespace script {

namespace {

class ScriptWindows : public forms::FormTest {
protected:
    // The texts of the topmost form, when the steps laid out so far have been taken.
    void expect_shown(const std::string& text)
    {
        then([text] {
            std::string shown;
            const std::function<void(window::Window&)> collect = [&](window::Window& window) {
                shown += window.text() + "|";
                for (const auto& child : window.children())
                    collect(*child);
            };
            collect(*window::this_desktop().topmost());
            EXPECT_NE(shown.find(text), shown.npos) << shown;
        });
    }
};

TEST_F(ScriptWindows, DialogsAnswerWhatTheUserChose)
{
    const struct {
        std::string code, shown, steps, outcome;
    } cases[] = {
        {"diaedita('Obra', 'Nombre', 'antes', 'ignored')", "antes", "type año\nclick 1000", "año"},
        {"typeof diaedita('Obra')", "Obra", "click 1001", "undefined"},
        {"diapregunta('Obra', '¿Seguir?')", "¿Seguir?", "click 1001", "1"},
        {"diapregunta('Obra', '¿Cuál?', 'Una', 'Otra')", "Otra", "click 1002", "2"},
        {"diainforma('Obra', 'Hecho', 'unseen')", "Hecho", "click 1000", ""},
        {"diaavisa('Obra', 'Ojo')", "Ojo", "click 1000", ""},
        {"diaerror('%d de %s y %s', 'esto')", "%d de esto y %s", "click 1000", ""},
    };
    for (const auto& [code, shown, steps, outcome] : cases) {
        expect_shown(shown);
        script(steps);
        EXPECT_EQ(outcome_of(code), outcome) << code;
        EXPECT_FALSE(presenter.has_steps()) << code;
    }
}

TEST_F(ScriptWindows, KeysAreAskedByNameCodeOrCharacter)
{
    const std::string keys =
        "['65', 'A', 'a', 'Cambio', 'esc'].map(function (k) { return tecla_pulsada(k) }).join('')";
    window::this_desktop().add_input({window::message::key_down, 'A'});
    window::this_desktop().add_input({window::message::key_down, window::key::shift});
    EXPECT_EQ(outcome_of(keys), "11010");
    window::this_desktop().press_key('A');
    window::this_desktop().press_key(window::key::shift);
    EXPECT_EQ(outcome_of(keys), "00000");
    play();
}

TEST_F(ScriptWindows, TheConsoleChangesWhatTheScriptGoesOnWith)
{
    const auto command = [&](const std::string& text) {
        then([text] { forms::open_forms().back()->set_child_text(200, text); });
        script("click 1000\nwait 1000");
    };
    script("click 1001\nclick 1000");
    command("nada");
    expect_shown("nada is not defined");
    script("click 1000");
    command("total = total * 1000");
    expect_shown("|2.000|");
    script("click 1001\nwait 1000\nclick 1001");
    expect_shown("|nada|");
    script("click 1002");
    expect_shown("|total = total * 1000|");
    script("click 1006");
    EXPECT_EQ(outcome_of("var total = 2; DEBUG; total + 1"), "2001");
    EXPECT_FALSE(presenter.has_steps());
}

} // namespace

} // namespace script
