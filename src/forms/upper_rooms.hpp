#pragma once

#include "forms/control.hpp"

namespace forms {

struct PrintConfigurationForm {
    std::string name = {}; // of the configuration; empty for the default one
    std::string title = {};
    std::string help_topic = {};
    std::vector<std::string> font_captions = {};
    bool shared = false; // those of all users may be changed too
};

// What forms need of the rooms above them; `start_application` fills it in before other threads run. An
// empty slot creates nothing, or is answered with an error.
struct UpperRooms {
    Factory grid = nullptr;          // VCAM
    Factory header_list = nullptr;   // H
    Factory sheet = nullptr;         // X
    Factory tree = nullptr;          // A
    Factory source_editor = nullptr; // R
    Factory rich_text = nullptr;     // VRTF
    Factory chart = nullptr;         // U
    Factory cube = nullptr;          // CUBO
    Factory xml_view = nullptr;      // XML
    Factory mail = nullptr;          // MAIL
    Factory mail_body = nullptr;     // MAILBODY

    std::function<int(std::string_view text, double& result)> evaluate_script = {};
    std::function<int(std::function<int(Cdibdc&, Rect margins)>)> print_page = {};
    std::function<void(const PrintConfigurationForm&)> edit_print_configuration = {};
};

UpperRooms& upper_rooms();

} // namespace forms
