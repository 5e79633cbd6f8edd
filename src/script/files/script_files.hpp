#pragma once

#include "script/object.hpp"

namespace script {

// The file that the argument of an include names, as its source has it: `lib`, or `informes("lib.xjs")`.
// Empty when its parenthesis is not closed.
std::string resolve_script_path(std::string_view base_folder, std::string_view name);

// The text to run: out of its container or its RTF, and with the values of its parameter file.
[[nodiscard]] int read_script(std::string_view path, std::string& text);

// Runs another file inside the current run; the value is that of its last expression.
Outcome include(Corbex& host, std::string_view name, Value& value);

} // namespace script
