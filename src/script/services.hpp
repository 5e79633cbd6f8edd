#pragma once

#include <functional>
#include <string>
#include <string_view>

// What scripts exchange with the rooms above them.
namespace script {

// The preview of RTF files; `start_application` fills it in before other threads run. Both answer 0, or
// another number with the reason in the last error.
struct RtfServices {
    std::function<int(std::string_view file)> show = {};
    std::function<int(std::string_view rtf_file, std::string_view pdf_file, bool open, int flag)> to_pdf = {};
};
RtfServices& rtf_services();

// What the scripts of this thread have asked for the next mail that a preview sends.
struct NextMail {
    std::string recipients; // separated by ";"
    std::string subject;
};
NextMail& next_mail();

} // namespace script
