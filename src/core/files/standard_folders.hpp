#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace core {

// Where the program keeps its files. A name may hold a folder and an extension of its own; an
// extension given apart replaces that. Names from outside must be checked before.

// In the data folder when it has that subfolder, else in the program folder.
std::string data_path(std::string_view subfolder, std::string_view name = {},
                      std::string_view extension = {});
std::string graphics_path(std::string_view name, std::string_view extension = {});
std::string reports_path(std::string_view name, std::string_view extension = {});
std::string actions_path(std::string_view name, std::string_view extension = {});
std::string macros_path(std::string_view name, std::string_view extension = {});
std::string help_path(std::string_view name = {}, std::string_view extension = {});
std::string help_folder();

// The folder of temporary files of this user, created when missing. Nothing after an error: an empty
// path would be the current folder to whoever joins a name to it.
std::optional<std::string> temp_folder();

// A file in the folder of configurations or of temporary files, of this user or of another one. After an
// error it is empty, which names no file. Names with the extension of a configuration lead temp_path
// to that folder.
std::string config_path(std::string_view name, std::string_view extension = {}, std::string_view user = {});
std::string temp_path(std::string_view name, std::string_view extension = {}, std::string_view user = {});

// Looks for the folders anew; the start of the library calls it.
void standard_folders_init();

// Removes temporary files older than the days that the settings give, when they do.
void temp_files_cleanup();

} // namespace core
