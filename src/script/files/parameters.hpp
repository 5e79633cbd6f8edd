#pragma once

#include <string>
#include <string_view>

// A report marks the variables that its user may set: `var n = 1; //// N [[Número]]`. A parameter file
// (".pjs") holds such lines with the values last given.
namespace script {

// Puts the values into the marked lines of the script, the first line excepted. Answers -1 at a line whose
// mark stands before its "=", with the values before it merged.
int set_script_variables(std::string& script, std::string_view parameters);

enum class ParameterFile {
    own,    // of this user
    shared, // of all users
    to_read // the own one; the shared one when only that exists
};
enum class ParameterWindow { report, olap };

// Paths are empty when their folder cannot be made.
std::string find_parameter_file(ParameterFile which, std::string_view script_path,
                                ParameterWindow window = ParameterWindow::report);
std::string parameter_file_path(std::string_view name, std::string_view subfolder = {});

// The key of a setting of the reports' window for either window; empty when the other has none.
std::string_view olap_settings_key(ParameterWindow window, std::string_view key);

} // namespace script
