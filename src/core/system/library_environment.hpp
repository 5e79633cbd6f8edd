#pragma once

#include <string>
#include <string_view>

namespace core {

constexpr std::string_view program_version = "3.0001.000020";

// What the library learns about itself when it starts, constant from then on.
struct LibraryEnvironment {
    std::string program_folder; // of the module's file; empty before the start
    std::string program_name;   // names the settings and help files of the program
    std::string data_folder;    // holds the folders of reports, graphics and the like

    // Preferences of the user, for the window framework.
    std::string icon_path;
    bool size_with_moves = false;
    bool edit_selects_all = true;
    bool windows_restore_place = true;
    bool textured_menus = false;
    bool edit_shows_asterisk = true;
};

const LibraryEnvironment& library_environment();
std::string program_title(std::string_view subject); // "program - subject", for windows and print jobs

// Learns all this, once and before any other thread runs: the program is the module that holds
// this code, unless another file is given. Always answers 0.
int library_start(std::string_view module_file = {});

// The part of the start that reads the preferences; settings changed since then take effect.
int ui_settings_init();

std::string user_name();     // of the account, "user" without one
std::string computer_name(); // "computer" without one

} // namespace core
