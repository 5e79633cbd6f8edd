#pragma once

#include "service/command.hpp"
#include "service/request.hpp"

#include <optional>
#include <string>
#include <string_view>

namespace service {

// The module as a host sees it: which requests are its own, and what it answers them. It holds
// no state; everything of a request lives and ends with the call.
struct Module {
    std::string_view application; // requests name it
    std::string_view name;        // its own settings file is this with ".ini"
    std::string_view version;
    Commands commands;

    bool accept(const Request& request) const;
    std::optional<std::string> execute(const Request& request) const; // nothing: not for this module
    std::string info(const Request& request) const;
};

} // namespace service
