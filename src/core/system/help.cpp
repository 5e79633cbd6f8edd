#include "core/system/help.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/file_types.hpp"
#include "core/files/path.hpp"
#include "core/files/standard_folders.hpp"
#include "core/system/library_environment.hpp"
#include "core/system/processes.hpp"
#include "core/text/characters.hpp"
#include "core/user_interface.hpp"

#include <algorithm>

namespace core {

namespace {

HostProgram host;

// A document of the help folder in the first of the forms that it has.
void open_document(std::string_view name)
{
    for (std::string_view extension : {"rtf", "wri", "pdf", "doc", "htm", "hlp"}) {
        std::string file = help_path(name, extension);
        if (!file_exists(file))
            continue;
        std::vector<std::string> command = file_open_command(file);
        command.empty() ? shell_open(file) : process_run(command);
        return;
    }
}

} // namespace

void set_host_program(HostProgram program)
{
    host = std::move(program);
}

std::string help_address(std::string_view folder, std::string_view topic)
{
    std::string page = str_lower(topic);
    if (host.help != HelpLayout::flat && (page.starts_with("taliro/") || page.starts_with("taliro\\")))
        page.erase(0, 7);
    std::replace_if(
        page.begin(), page.end(), [](char c) { return c == '/' || c == '\\'; }, '_');
    if (page.empty())
        page = host.help == HelpLayout::flat ? "Taliro_previo.htm" : "previo.htm";
    return std::string{folder} + (folder.ends_with('/') ? "" : "/") + "index.html?" + host.name + page;
}

void show_help(std::string_view wanted_topic)
{
    const std::string& program = library_environment().program_name;
    std::string topic{wanted_topic};
    user_interface().review_help_topic(help_path(program, "chm"), topic);
    if (host.help == HelpLayout::manual) {
        std::string manual =
            path_combine(library_environment().program_folder, "Ayudas\\manual_miradoka.pdf");
        if (file_open_associated(manual) != 0)
            show_error(last_error().message);
        return;
    }
    std::string folder = help_folder();
    if (str_lower(folder).starts_with("http:")) {
        url_open(help_address(folder, topic));
        return;
    }
    if (topic == "programa")
        topic = program;
    if (topic == "leame" || topic == program) {
        open_document(topic);
        return;
    }
    std::string file = help_path(program, "chm"); // which opens at its contents: viewers here take no topic
    if (file_exists(file))
        shell_open(file);
}

} // namespace core
