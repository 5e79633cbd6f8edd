#pragma once

#include "service/command.hpp"
#include "service/response.hpp"

#include <string>

namespace service {

// What the module tells about itself, to administrators only.

// The interface: every command in brief, or one of them in full.
void describe_interface(Commands commands, std::string_view command, Response& reply);

// Each does the action that a request names in "accion", with its "argumentos".
void admin_log(const vti::ibundle& request, Response& reply);
void admin_ini(const vti::ibundle& settings, const vti::ibundle& request, Response& reply);
void admin_folder(const std::string& root, const vti::ibundle& request, Response& reply);

} // namespace service
