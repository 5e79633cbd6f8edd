#pragma once

#include "forms/control.hpp"
#include "forms/layout/options.hpp"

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
    ControlType grid;          // VCAM
    ControlType header_list;   // H
    ControlType sheet;         // X
    ControlType tree;          // A
    ControlType source_editor; // R
    ControlType rich_text;     // VRTF
    ControlType chart;         // U
    ControlType cube;          // CUBO
    ControlType xml_view;      // XML
    ControlType mail;          // MAIL
    ControlType mail_body;     // MAILBODY

    OptionLetters column_letters = {}; // behind the width of a grid's column

    std::function<int(std::string_view text, double& result)> evaluate_script = {};
    std::function<int(std::function<int(Cdibdc&, Rect margins)>)> print_page = {};
    std::function<void(const PrintConfigurationForm&)> edit_print_configuration = {};
};

UpperRooms& upper_rooms();

} // namespace forms
