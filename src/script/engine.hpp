#pragma once

#include "script/object.hpp"

#include <optional>

namespace script {

class Realm;

struct ScriptError {
    std::string source = {}; // its kind, such as "TypeError"
    std::string description = {};
    std::string file = {};      // as `evaluate` was told; empty when it was not
    std::string line_text = {}; // as the user wrote it
    int line = 0;               // both from 0
    int column = 0;
};

struct RunEnded {}; // by `end_run`

using Evaluation = std::variant<Value, ScriptError, RunEnded>;

// The interpreter of one host, with the variables of its scripts. It belongs to the thread that made it, and
// a member may enter it again.
class Engine {
public:
    // A mere read calls a member. For that the engine must know the names of all: those of the globals,
    // and those of every object that they may answer. Null, with the reason, when it cannot start.
    static std::unique_ptr<Engine> create(Corbex& host, ScriptObject& globals, Names member_names);

    explicit Engine(std::unique_ptr<Realm> realm);
    ~Engine(); // lets go of every object that scripts were given

    // The value of the text's last expression. Errors of its functions tell the file, whoever calls them.
    Evaluation evaluate(std::string_view text, std::string_view file = {});

    // Of the script's own globals, by their exact name.
    std::optional<Value> variable(std::string_view name);
    Evaluation call(std::string_view name);

    // When the member at work returns, the run ends past every `catch`, `finally` and include.
    void end_run();

private:
    std::unique_ptr<Realm> realm_;
};

} // namespace script
