#pragma once

#include "variant/bundle.hpp"

#include <chrono>
#include <memory>
#include <string>
#include <string_view>

namespace service {

// The settings files of a root folder: the module's own, and the one that all modules share for
// what the own file does not say. Nothing when neither exists. They are read anew when they change.
std::shared_ptr<const vti::ibundle> read_settings(const std::string& root, std::string_view module_name);

// Of a database server, before it is given up. With the wait for a turn and one attempt to connect
// anew, a request still ends within a minute.
inline constexpr std::chrono::seconds longest_silence{20};

struct CompanyConnection {
    std::string descriptor;
    int company = 1;
};

// The database that a settings variable names. Clients may ask for one of their own with
// "clientUUID" or "subdominio", which then begins the variable's name. Throws without one.
CompanyConnection find_connection(const vti::ibundle& settings, const vti::ibundle& parameters,
                                  std::string_view variable);

} // namespace service
