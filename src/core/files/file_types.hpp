#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace core {

// The program that is registered for a type of files and a verb such as "open" or "play", or else
// for the verb that the type is opened with; empty without one.
std::string file_type_command(std::string_view path, std::string_view verb = {});

// That program for "play" and the path, ready to run; nothing without a program.
std::vector<std::string> file_open_command(std::string_view path);

// Whether programs for these documents are registered.
bool word_installed();
bool excel_installed(); // no as well when usuarios.ini disables it
bool ods_handler_installed();

} // namespace core
