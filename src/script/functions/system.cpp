// The installation: its folders, its settings, its user and other programs.

#include "core/error_record.hpp"
#include "core/files/folder.hpp"
#include "core/files/path.hpp"
#include "core/files/standard_folders.hpp"
#include "core/settings/state.hpp"
#include "core/system/library_environment.hpp"
#include "core/system/processes.hpp"
#include "forms/utilities.hpp"
#include "script/functions/functions.hpp"
#include "script/host.hpp"

namespace script {

namespace {

using namespace core;

// No argument, one text or two texts. A missing one is read through Call as an empty value, so the
// functions with these forms need no count of their own.
constexpr std::string_view name_and_extension = "|t|tt";
constexpr int name_with_computer = 2;

Outcome path_in(Call& call, std::string_view folder)
{
    return call.answer(path_combine(folder, call.text(0), call.text(1)));
}

// Scripts join names to the answer: an empty one would lead them elsewhere.
Outcome temporary_path(Call& call)
{
    const std::string path = temp_path(call.text(0), call.text(1));
    // With member_failed, stop answers Outcome::failed, so the script gets an error it may catch
    // instead of an empty path.
    return path.empty() ? call.host.stop(EndState::member_failed) : call.answer(path);
}

// With a message as that argument, a failure ends the run with it.
Outcome answer_or_stop(Call& call, int result, std::size_t message)
{
    // The position may lie behind the last argument: Call then gives an empty value, which is no
    // text, and the script gets the plain number to test. A number at that position has the same
    // effect.
    if (result == 0 || !call[message].is_text())
        return call.answer(result);
    error_text(call.text(message));
    return call.host.stop(EndState::member_failed);
}

// Needs at least one argument, since back() on an empty span is undefined; the forms of both
// callers begin with a text. A text in last place, such as a message, means no waiting.
Wait wait_asked(const Call& call)
{
    const Value& last = call.arguments.back();
    return last.is_integer() && last.to_int() != 0 ? Wait::until_end : Wait::no;
}

Outcome run_program(Call& call)
{
    // With the form "ttt" the third text is the message. With "tti" and "ttii" that position holds
    // an integer, so a failure is answered as a number and the last integer decides the waiting.
    return answer_or_stop(call, program_open_file(call.text(0), call.text(1), wait_asked(call)), 2);
}

Outcome open_document(Call& call)
{
    const int result = file_open_associated(call.text(0), wait_asked(call));
    // A second argument turns any failure into -1, which matters when it is the waiting flag. If
    // opening gives 5, a call with the path alone answers 5, one with a path and 1 answers -1, and
    // one with a path and a message ends in an error.
    return answer_or_stop(call, result != 0 && call.count() == 2 ? -1 : result, 1);
}

Outcome print_document(Call& call)
{
    return answer_or_stop(call, shell_execute_verb(call.text(0), "print"), 1);
}

// The other formats ask a network's directory, and are empty on a computer that belongs to none.
Outcome formatted_user_name(Call& call)
{
    return call.answer(call.integer(0) == name_with_computer ? computer_name() + '\\' + user_name() : "");
}

// Name, accepted forms and code. Corbex::Globals checks the forms before it runs the code, so an
// entry may rely on the kinds they name; behind a "*" nothing is checked, and the code must cope
// with missing or odd arguments.
constexpr Function functions[] = {
    {"publico", name_and_extension,
     [](Call& call) { return path_in(call, library_environment().program_folder); }},
    {"director", name_and_extension,
     [](Call& call) { return path_in(call, library_environment().data_folder); }},
    {"temporal", name_and_extension, temporary_path},
    {"informes", name_and_extension,
     [](Call& call) { return call.answer(reports_path(call.text(0), call.text(1))); }},
    {"filcamino", "tt|ttt",
     [](Call& call) {
         return call.answer(path_combine(call.text(0), call.text(1), call.text(2), PathBase::file));
     }},
    {"dircrea", "v", [](Call& call) { return call.answer(folder_create(call.text(0), Parents::create)); }},
    {"winejecuta", "tt|ttt|tti|ttii", run_program},
    {"windatos", "t|tt|ti", open_document},
    {"windatosimp", "t|tt", print_document},
    {"notepad", "t|tt", [](Call& call) { return answer_or_stop(call, notepad_open(call.text(0)), 1); }},
    {"version", "*", [](Call& call) { return call.answer(std::string{program_version}); }},
    {"programa", "*", [](Call& call) { return call.answer(library_environment().program_name); }},
    {"lenguaje", "*", [](Call& call) { return call.answer(state_get("estado", "lenguaje")); }},
    {"inileeclave", "v", [](Call& call) { return call.answer(state_store().get(call.text(0))); }},
    {"excel_desactivado", "*",
     [](Call& call) { return call.answer(users_store().get_int("excel_desactivado")); }},
    {"creaGUID", "", [](Call& call) { return call.answer(forms::new_document_guid()); }},
    {"winusername", "*", [](Call& call) { return call.answer(user_name()); }},
    {"winusernameEx", "*", formatted_user_name},
    {"wincomputername", "*", [](Call& call) { return call.answer(computer_name()); }},
};

} // namespace

Functions system_functions()
{
    return functions;
}

} // namespace script
