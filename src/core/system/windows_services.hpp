#pragma once

#include <string>
#include <string_view>

namespace core {

// Services of desktop systems that do not exist here. Callers know machines that lack them, and
// get the answer of such a machine.

std::string resolve_shortcut(std::string_view path);  // the path itself
std::string find_on_drives(std::string_view path);    // on no drive: empty
std::string file_version_text(std::string_view path); // no version: empty
int component_register(std::string_view path);        // an error
int process_run_as_user(std::string_view command_line, std::string_view user, std::string_view domain,
                        std::string_view password); // an error

std::string user_name_ex(int format); // no such name: empty
bool os_is_vista_or_later();

// Starts what embedded components need. Here they need nothing, in any mode.
class Colecom {
public:
    int start(int mode);
    void stop() {}
};

} // namespace core
