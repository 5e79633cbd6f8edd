/*
 * Runs script code in an engine and turns what comes of it into a return code, an end state and a
 * message in the last error. The engine resolves global names through Globals, which passes calls
 * on to the built-in functions or an extension. Whatever the engine evaluates comes back through
 * take, which stores a value or hands an error to report. Members influence the same run through
 * stop, so end_state is shared by both sides and its first setting holds. An engine must be
 * created first: without one, running code does nothing and answers 0.
 */
#include "script/host.hpp"

#include "core/error_record.hpp"
#include "core/files/path.hpp"
#include "core/system/processes.hpp"
#include "core/text/text.hpp"
#include "core/translation/script_translation.hpp"
#include "script/functions/functions.hpp"

namespace script {

namespace {

constexpr int longest_title = 255;
constexpr int first_line_code = -100;

// An empty text stays empty, so that parts missing from a report leave no blank lines.
std::string as_line(const std::string& text)
{
    return text.empty() ? text : text + "\r\n";
}

} // namespace

// The built-in functions, then the host under its own name, then the members of an extension.
class Corbex::Globals : public ScriptObject {
public:
    static constexpr std::string_view own_name = "orbex";
    // Not owned: it must live as long as scripts can reach these globals.
    ScriptObject* extension = nullptr;

    int find(std::string_view name) const override
    {
        // Members are numbered in three ranges: with 60 built-in functions, 0 to 59 are those, 60
        // is the host, and member 2 of the extension is 63. The extension is asked first, so its
        // names hide equal ones of the others.
        if (int member = extension ? extension->find(name) : -1; member >= 0)
            return itself_ + 1 + member;
        for (int member = 0; member < itself_; ++member)
            if (is_same_name(functions_[member].name, name))
                return member;
        return is_same_name(name, own_name) ? itself_ : -1;
    }

    Outcome call(int member, Call& call) override
    {
        if (extension && call.host.end_state == EndState::suspended)
            return Outcome::failed;
        // Numbers above itself_ come from find when there is an extension, hence no test for null.
        if (member > itself_)
            return extension->call(member - itself_ - 1, call);
        // The pointer shares an empty owner, so it never deletes this object, which belongs to the
        // host. It does not keep it alive either.
        if (member == itself_)
            return call.answer(std::shared_ptr<ScriptObject>{std::shared_ptr<void>{}, this});
        const Function& function = functions_[member];
        return call.has_form(function.forms) ? function.run(call) : Outcome::wrong_arguments;
    }

private:
    const Functions functions_ = built_in_functions();
    // Must stay declared after functions_, since members are initialised in the order of their
    // declaration.
    const int itself_ = static_cast<int>(functions_.size());
};

Corbex::Corbex()
    : globals_(std::make_unique<Globals>())
{
}

// Defined here because the unique_ptr needs the complete Globals to delete it.
Corbex::~Corbex() = default;

void Corbex::extend(ScriptObject& globals, Names member_names)
{
    globals_->extension = &globals;
    // These are views, so their characters must last until the engine is created. An engine that
    // already exists does not learn them.
    more_names_ = std::move(member_names);
}

int Corbex::create_script_engine()
{
    close_engine();
    // A copy, so that the engine can be created again with the same names.
    Names names = more_names_;
    names.push_back(Globals::own_name);
    add_built_in_names(names);
    engine_ = Engine::create(*this, *globals_, std::move(names));
    return engine_ ? 0 : -1;
}

void Corbex::close_engine()
{
    // An object may hold on to the engine through its origin, so it has to go before the engine
    // does. Plain results stay readable.
    if (result.is_object())
        result = {};
    engine_.reset();
    include_files.clear();
    titles.clear();
}

int Corbex::parse_code(std::string_view declarations)
{
    if (declarations.empty() || !engine_)
        return 0;
    end_state = EndState::none;
    Value unused;
    if (take(engine_->evaluate(declarations), unused) == 0 || end_state >= EndState::aborted)
        return 0;
    return end_state == EndState::member_failed ? -1 : first_line_code - error_line;
}

int Corbex::run_script_text(std::string_view code, std::string_view file)
{
    enter(file);
    if (code.empty() || !engine_)
        return 0;
    result = {};
    end_state = EndState::none;
    core::last_error().message.clear();
    // Kept apart from result until the end state is known, so a failed run leaves result empty.
    Value value;
    take(engine_->evaluate(code, running_file()), value);
    // The end state tells, also of an error that was caught.
    if (!core::is_one_of(end_state, EndState::none, EndState::left, EndState::suspended))
        return -1;
    result = std::move(value);
    return 0;
}

int Corbex::evaluate(std::string_view code, Value& value, std::string_view file)
{
    enter(file);
    // Unlike run_script_text, this does not fail for an error that the script caught: take looks
    // at the outcome of the evaluation and at an abort.
    return code.empty() || !engine_ ? 0 : take(engine_->evaluate(code, running_file()), value);
}

bool Corbex::has_variable(std::string_view name)
{
    return engine_ && engine_->variable(name);
}

Value Corbex::get_variable(std::string_view name)
{
    return engine_ ? engine_->variable(name).value_or(Value{}) : Value{};
}

int Corbex::call_function(std::string_view name)
{
    result = {};
    // A missing function also gives 0, with an empty result.
    return has_variable(name) ? take(engine_->call(name), result) : 0;
}

std::string Corbex::title()
{
    std::string text = core::str_left(get_variable("tit").to_text(), longest_title);
    // The last entry is the outermost script, as enter puts new ones in front. The cut comes
    // before the translation, which may make the title longer again.
    if (!include_files.empty())
        text = core::translate_text_block(include_files.back(), text);
    return core::text_printf("%s (%s)", text, get_variable("informe").to_text());
}

Outcome Corbex::stop(EndState state)
{
    if (!engine_ || end_state != EndState::none)
        return Outcome::failed;
    end_state = state;
    // A suspended run is not ended here, so a plain script continues after it.
    if (core::is_one_of(state, EndState::aborted, EndState::left))
        engine_->end_run();
    // Relies on the order of EndState: left and suspended are successes, the states below them
    // reach the script as failures.
    return state >= EndState::left ? Outcome::done : Outcome::failed;
}

int Corbex::finish()
{
    return core::show_in_notepad(output);
}

void Corbex::enter(std::string_view file)
{
    if (!file.empty())
        include_files.emplace(include_files.begin(), file);
    // Looked up before the new code runs, so the title is that of what was already loaded. Without
    // a text in it nothing is added, and the two lists can differ in length.
    if (get_variable("tit").is_text())
        titles.insert(titles.begin(), title());
}

std::string_view Corbex::running_file() const
{
    return include_files.empty() ? std::string_view{} : include_files.front();
}

int Corbex::take(Evaluation evaluation, Value& value)
{
    if (auto* error = std::get_if<ScriptError>(&evaluation)) {
        report(*error);
        return -1;
    }
    if (auto* given = std::get_if<Value>(&evaluation))
        value = std::move(*given);
    // An abort fails the call even if the evaluation brought no error.
    return end_state == EndState::aborted ? -1 : 0;
}

// The errors of a run add up, from the innermost include outwards.
void Corbex::report(const ScriptError& error)
{
    error_line = error.line;
    error_column = error.column;
    // The position is recorded all the same, but a message from a deliberate end stays as it is.
    if (end_state >= EndState::aborted)
        return;
    // Without an end state, the last error may be left from something earlier and does not belong
    // to this report.
    const std::string before = end_state == EndState::none ? "" : core::last_error().message;
    // The engine hands a member's message back as the description; it is then printed once.
    const bool is_known = !before.empty() && error.description == before; // what a member recorded
    const std::string line = core::str_trim(error.line_text);
    const bool is_elsewhere = !error.file.empty() && error.file != running_file(); // in a library's function
    // A fresh error gives its source, its description, the quoted line and then "Línea:3
    // Carácter:5", with the file name behind it if it lies elsewhere. An outer report keeps the
    // earlier text and adds its own place below.
    core::error_printf("%s%s%sLínea:%d Carácter:%d%s", as_line(before),
                       is_known ? "" : as_line(error.source) + as_line(error.description),
                       line.empty() ? "" : as_line('"' + line + '"'), error.line, error.column,
                       is_elsewhere ? " (" + core::path_file_name(error.file) + ")" : "");
    if (end_state == EndState::none)
        end_state = EndState::script_error;
}

// Uses a host of its own, so a script that is running keeps its state. The number is written on
// success alone.
int evaluate_number(std::string_view text, double& number)
{
    Corbex host;
    Value value;
    if (host.create_script_engine() != 0 || host.evaluate(text, value, "directo.xjs") != 0)
        return -1;
    number = value.to_double();
    return 0;
}

} // namespace script
