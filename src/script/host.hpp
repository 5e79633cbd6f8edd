#pragma once

#include "script/engine.hpp"

namespace script {

// How a run ends. The numbers appear in messages.
enum class EndState {
    none = 0,
    script_error = 1,
    member_failed = 2, // an error that the script may catch, and clear with `limpia_error`
    aborted = 3,       // by `error(text)`, past every catch
    left = 4,          // by `salir()`, likewise; a success
    suspended = 5,     // by `salir(n)`: a success that is not to be finished. A plain script goes on.
};

// Runs reports and macros on the thread that made it: `create_script_engine`, `parse_code` for what is to be
// declared before, `run_script_text`, `finish`. All answer 0, or less with the reason in the last error.
class Corbex {
public:
    EndState end_state = EndState::none;
    int error_line = -1; // of the last script error, from 0
    int error_column = -1;
    Value result;       // of the last run or call
    std::string output; // of `write` and `writeline`

    // Of the scripts that are running, the most recent first. Only `incluir` takes them off again.
    std::vector<std::string> include_files;
    std::vector<std::string> titles;
    int include_depth = 0;

    Corbex();
    virtual ~Corbex();
    Corbex(const Corbex&) = delete;
    Corbex& operator=(const Corbex&) = delete;

    // For a host with more to offer, before its engine is created: globals that come before the built-in
    // ones, and the names of their members and of those of all their objects. Once its script is
    // suspended, such a host refuses every global.
    void extend(ScriptObject& globals, Names member_names);

    [[nodiscard]] int create_script_engine();
    void close_engine(); // objects that point to a derived host need this in its destructor

    [[nodiscard]] int parse_code(std::string_view declarations); // -100 less the line of a script error

    // A run of its own, which begins without an end state or a last error and leaves its `result`.
    [[nodiscard]] int run_script_text(std::string_view code, std::string_view file = {});
    // The same as a part of whatever is going on.
    [[nodiscard]] int evaluate(std::string_view code, Value& value, std::string_view file = {});

    // The script's own globals.
    bool has_variable(std::string_view name);
    Value get_variable(std::string_view name);              // nothing without one
    [[nodiscard]] int call_function(std::string_view name); // into `result`; 0 without one
    std::string title();                                    // from `tit` and `informe`

    // For a member to return. The first end wins: a later one fails and is not recorded.
    Outcome stop(EndState state);

    virtual int finish(); // after a run that succeeded and is not suspended: shows the output

private:
    class Globals;

    void enter(std::string_view file);
    std::string_view running_file() const;
    int take(Evaluation evaluation, Value& value);
    void report(const ScriptError& error);

    std::unique_ptr<Globals> globals_;
    Names more_names_;
    std::unique_ptr<Engine> engine_;
};

// The value of an expression for the calculator.
[[nodiscard]] int evaluate_number(std::string_view text, double& number);

} // namespace script
