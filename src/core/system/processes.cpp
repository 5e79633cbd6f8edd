#include "core/system/processes.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/file_types.hpp"
#include "core/files/path.hpp"
#include "core/files/standard_folders.hpp"
#include "core/progress.hpp"
#include "core/system/windows_services.hpp"
#include "core/text/characters.hpp"
#include "core/text/ends.hpp"
#include "core/text/tokens.hpp"
#include "core/translation/translation.hpp"
#include "core/user_interface.hpp"
#include "platform/path.hpp"
#include "platform/process.hpp"

#include <cerrno>
#include <chrono>
#include <thread>

namespace core {

namespace {

using namespace std::chrono_literals;

std::string arguments_text(const std::vector<std::string>& command)
{
    std::string text;
    for (std::size_t i = 1; i < command.size(); ++i)
        text += (i > 1 ? " " : "") + command[i];
    return text;
}

std::vector<std::string> split_command_line(std::string_view line)
{
    std::vector<std::string> arguments;
    while (auto argument = str_token_trim(line, ' ', Skip::quotes))
        arguments.push_back(str_unwrap(*argument));
    return arguments;
}

// A ":" in front stands for whatever drive has the file.
int find_drive(std::string& path, std::string_view not_found)
{
    if (!path.starts_with(':'))
        return 0;
    std::string found = find_on_drives(path.substr(1));
    if (found.empty())
        return error_printf("%s\n(%s)", translate(not_found), path);
    path = found;
    return 0;
}

// A name that begins with "-" would be an option.
int open_on_desktop(std::string_view target)
{
    return process_run({"xdg-open", (target.starts_with('-') ? "./" : "") + std::string{target}});
}

// The print system takes texts, PDF files and pictures, and refuses what it cannot read.
int print_with_lp(std::string_view file)
{
    const int result = process_run({"lp", "-s", "--", platform::system_path(file)}, Wait::until_end);
    return result == 0 ? 0 : error_printf("print: %d", result < 0 ? errno : result);
}

// A program starts in its own folder, from where a relative path would lead elsewhere. One without a
// folder is sought in the PATH, and starts here.
std::string whole_program(const std::string& program)
{
    return path_folder(program).empty() ? program : platform::whole_path(program);
}

// What is no file, such as an address, is the program's own business.
std::string whole_file(std::string_view file)
{
    return file_exists(file) ? platform::whole_path(file) : std::string{file};
}

} // namespace

int process_run(const std::vector<std::string>& command, Wait wait)
{
    if (command.empty())
        return 0;
    std::vector<std::string> arguments = command;
    std::string& program = arguments.front() = str_unwrap(command.front());
    if (find_drive(program, "No encontrado programa") != 0)
        return -1;
    program = whole_program(program);
    platform::Process process;
    if (!process.start(arguments, path_folder(program)))
        return error_printf("%s\n(%s %s : Err: %d)", translate("No se pudo crear el proceso"), program,
                            arguments_text(arguments), errno);
    if (wait == Wait::no)
        return 0;

    auto next_second = std::chrono::steady_clock::now() + 1s;
    for (int seconds = 0; process.is_running();) {
        std::this_thread::sleep_for(20ms);
        if (std::chrono::steady_clock::now() < next_second)
            continue;
        next_second += 1s;
        if (progress_printf("%d", seconds++))
            return 0; // the program goes on
    }
    if (std::optional<int> exit_code = process.wait())
        return *exit_code;
    return error_printf("%s\n(%s %s)", translate("En el proceso"), program, arguments_text(arguments));
}

int program_open_file(std::string_view program, std::string_view file, Wait wait)
{
    if (program.empty())
        return 0;
    if (program[0] == '#') {
        std::vector<std::string> command = split_command_line(file);
        command.emplace(command.begin(), program.substr(1));
        return process_run(command, wait);
    }
    std::string program_path = str_unwrap(program);
    std::string file_path = str_unwrap(file);
    if (find_drive(program_path, "No encontrado programa") != 0 ||
        find_drive(file_path, "No encontrado archivo") != 0)
        return -1;
    program_path = whole_program(program_path);
    if (file_path.empty())
        return process_run({program_path}, wait);
    return process_run({program_path, path_combine(path_folder(program_path), file_path)}, wait);
}

int file_open_associated(std::string_view file, Wait wait)
{
    std::string program = file_type_command(file);
    if (program.empty() && file_exists(file) && open_on_desktop(file) == 0)
        return 0;
    if (program.empty())
        return error_printf("%s\n(%s)", translate("No encontrada aplicación asociada al archivo"), file);
    return program_open_file(program, whole_file(file), wait);
}

int notepad_open(std::string_view file)
{
    return shell_open(file);
}

int show_in_notepad(std::string_view text)
{
    if (text.empty())
        return 0;
    std::string path = temp_path("presenta.txt");
    if (path.empty() || file_write(path, text) != 0)
        return -1;
    return no_window_mode() ? 0 : notepad_open(path);
}

int shell_execute_verb(std::string_view file, std::string_view verb)
{
    std::string program = file_type_command(file, verb);
    if (verb == "print" && program == file_type_command(file)) // which would only show it
        return print_with_lp(file);
    int result = program.empty() ? open_on_desktop(file) : process_run({program, whole_file(file)});
    return result == 0 ? 0 : error_printf("%s: %d", verb, errno);
}

int shell_open(std::string_view file)
{
    if (open_on_desktop(file) == 0)
        return 0;
    return error_printf("%s (%s)", translate("No encontrado archivo o ejecutable"), file);
}

int url_open(std::string_view address)
{
    if (!file_dialogs_permitted()) {
        show_warning(translate("Aviso"),
                     translate("No tiene permisos para realizar esta operación.\n"
                               "Si tiene dudas póngase en contacto con su administrador") +
                         "  (-050620)");
        return -1;
    }
    bool has_scheme = begins_with(address, "http:") || begins_with(address, "https:");
    return shell_open((has_scheme ? "" : "http://") + std::string{address});
}

void sleep_100ms()
{
    std::this_thread::sleep_for(100ms);
}

} // namespace core
