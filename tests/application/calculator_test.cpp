/*
 * Plays a user's clicks and keys on a calculator opened from an edit field and checks what comes
 * back into the field. The script host evaluates the expression, which is kept in a file between
 * openings.
 */
#include "editor/editor_fixture.hpp"
#include "forms/upper_rooms.hpp"
#include "script/host.hpp"

namespace editor {

namespace {

// A form of the edit field that needs a source editor and the script host.
using Calculator = EditorTest;

TEST_F(Calculator, HandsBackOnlyAResultAndRemembersItsExpression)
{
    forms::upper_rooms().evaluate_script = script::evaluate_number;
    folder.write("sql/calultimo.dat", "");
    open("1 10:E");
    const std::string open_it = "send 10 273 3825\n";

    std::string error;
    script(open_it + "type 1,5*2+1/\nclick 1000");
    take_message(error);
    play("click 1001\nclick 1002");
    EXPECT_NE(error, "");
    EXPECT_EQ(shown(), "");
    EXPECT_EQ(folder.read("sql/calultimo.dat"), "1,5*2+1/");

    // The remembered 1,5*2+1/ gets its missing 3, so 3 + 1/3 comes back, with a decimal comma.
    play(open_it + "key ctrl+end\ntype 3\nclick 1000\nclick 1001");
    EXPECT_EQ(shown(), "3,333333");
    // Three steps to the left select 1/3, and only the selection is evaluated.
    play(open_it + "key ctrl+end\nkey shift+left\nkey shift+left\nkey shift+left\nclick 1000\nclick 1001");
    EXPECT_EQ(shown(), "0,333333");

    script(open_it + "key ctrl+a\ntype 1/0\nclick 1000");
    take_message(error);
    play("click 1002");
    EXPECT_EQ(error, "El resultado no es un número");
    EXPECT_EQ(shown(), "0,333333");
}

} // namespace

} // namespace editor
