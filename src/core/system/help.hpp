#pragma once

#include <string>
#include <string_view>

namespace core {

// How a program of the family names the pages of its help.
enum class HelpLayout {
    folders,   // "taliro/doc.htm"
    flat,      // "taliro_doc.htm"
    flat_docu, // "docu_doc.htm"
    manual,    // one document for all topics
};

// The program that uses this library; a service has no name here.
struct HostProgram {
    std::string name; // in front of the pages of a help on the web
    HelpLayout help = HelpLayout::folders;
};
void set_host_program(HostProgram program);

// Opens the help of a topic, or all of it without one; "leame" and "programa" are documents of
// their own. Does nothing when there is no help.
void show_help(std::string_view topic);

// The page of a topic in a help on the web.
std::string help_address(std::string_view folder, std::string_view topic);

} // namespace core
