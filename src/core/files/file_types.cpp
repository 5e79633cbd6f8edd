/*
 * Finds the program for a type of file in the registry's classes root. An extension leads to a
 * class, the class and a verb to a command line, and program_of cuts that down to the program. The
 * checks for office programs use the same lookup but judge by the version in the class name or by
 * the content type.
 */
#include "core/files/file_types.hpp"

#include "core/error_record.hpp"
#include "core/files/path.hpp"
#include "core/settings/registry.hpp"
#include "core/settings/settings_store.hpp"
#include "core/text/characters.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"

namespace core {

namespace {

template <typename... Arguments>
std::string registered(PrintfFormat<Arguments...> format, const Arguments&... arguments)
{
    Cerror_mute mute; // most of what is asked for is not there
    return reg_get_text(RegistryRoot::classes_root, text_printf(format, arguments...));
}

std::string command_of(std::string_view file_class, std::string_view verb)
{
    // Without a verb there is no command to ask for, and default_command goes on to its usual
    // verbs.
    return verb.empty() ? "" : registered("%s\\shell\\%s\\command\\", file_class, verb);
}

std::string default_command(std::string file_class)
{
    std::string verb = registered("%s\\shell\\", file_class);
    if (verb.empty()) {
        // A class without a default verb may name its current version, as Word.Document can name
        // Word.Document.8. From then on both the default verb and the usual ones are looked up
        // there.
        std::string current = registered("%s\\CurVer\\", file_class);
        if (!current.empty()) {
            file_class = current;
            verb = registered("%s\\shell\\", file_class);
        }
    }
    std::string command = command_of(file_class, verb);
    // The first of these with a command wins; a command already found is kept.
    for (std::string_view usual : {"open", "edit", "read"})
        if (command.empty())
            command = command_of(file_class, usual);
    return command;
}

// Without the quotes, options and "%1" of a command line.
std::string program_of(std::string_view command)
{
    command = trim_view(command);
    // Between the quotes: "C:\App\a.exe" "%1" gives C:\App\a.exe.
    if (command.starts_with('"'))
        return str_trim(command.substr(1, command.find('"', 1) - 1));
    command = command.substr(0, command.find(" /"));
    // The "%" is searched for only after the last separator, so that a variable in the folder
    // survives: %SystemRoot%\notepad.exe %1 gives %SystemRoot%\notepad.exe. Without a separator,
    // npos + 1 is 0 and the search starts at the front.
    std::size_t name = command.find_last_of("\\/") + 1;
    return str_trim(command.substr(0, command.find('%', name)));
}

// The number behind the last point of a class: 8 for Word.Document.8.
int class_version(std::string_view file_class)
{
    std::size_t point = file_class.rfind('.');
    return point == file_class.npos ? 0 : text_to_int_plain(file_class.substr(point + 1));
}

bool office_installed(std::string_view old_extension, std::string_view extension, std::string_view content)
{
    std::string file_class = registered("%s\\", old_extension);
    if (file_class.empty())
        file_class = registered("%s\\", extension);
    // A registered class decides alone: Word.Document.8 passes, a class without a number counts as
    // 0 and does not. The content type is asked for only when neither extension has a class.
    if (!file_class.empty())
        return class_version(file_class) > 7;
    std::string type = registered("%s\\Content Type", old_extension);
    if (type.empty())
        type = registered("%s\\Content Type", extension);
    // Only the type is put in lower case, so the content looked for must be so already.
    return str_lower(type).find(content) != type.npos;
}

} // namespace

std::string file_type_command(std::string_view path, std::string_view verb)
{
    std::string_view extension = path_split(path).extension;
    std::string file_class = extension.empty() ? "" : registered("%s\\", extension);
    if (file_class.empty())
        return {};
    // The verb asked for comes first, and the default of the class only if it has no command.
    std::string command = command_of(file_class, verb);
    return program_of(command.empty() ? default_command(file_class) : command);
}

std::vector<std::string> file_open_command(std::string_view path)
{
    std::string program = file_type_command(path, "play");
    return program.empty() ? std::vector<std::string>{} : std::vector{program, std::string{path}};
}

bool word_installed()
{
    return office_installed(".doc", ".docx", "word");
}

bool excel_installed()
{
    // Any value but 0 disables it, and the registry is then not asked.
    return users_store().get_int("excel_desactivado") == 0 && office_installed(".xls", ".xlsx", "excel");
}

bool ods_handler_installed()
{
    return class_version(registered(".ods\\")) > 0;
}

} // namespace core
