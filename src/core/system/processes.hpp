#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace core {

// Other programs. Arguments reach them as they are: nothing reads them as a command line.

enum class Wait { no, until_end };

// Runs a program with its arguments in its own folder. Waiting answers its exit code; the user may
// stop to wait.
int process_run(const std::vector<std::string>& command, Wait wait = Wait::no);

// Opens a file, by default one of the program's folder. Behind a "#" the program gets a whole
// command line in place of a file.
int program_open_file(std::string_view program, std::string_view file, Wait wait = Wait::no);
int file_open_associated(std::string_view file, Wait wait = Wait::no);

// With the programs that the desktop has for them.
int notepad_open(std::string_view file);
int show_in_notepad(std::string_view text); // without windows its file is only written
int shell_execute_verb(std::string_view file, std::string_view verb);
int shell_open(std::string_view file);
int url_open(std::string_view address); // "http://" when it names no scheme of the web

void sleep_100ms();

} // namespace core
