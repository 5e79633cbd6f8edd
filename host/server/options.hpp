#pragma once

#include <chrono>
#include <set>
#include <string>

namespace host {

struct Address {
    std::string host;
    int port = 0;
};

struct Options {
    std::string root;   // the folder with the settings files
    std::string module; // beside this program when not given
    Address listen{"127.0.0.1", 8080};
    Address admin{"127.0.0.1", 8081};
    std::set<std::string> origins; // web pages that may call
    std::size_t max_body = 4 << 20;
    std::chrono::seconds deadline{30};
    std::size_t connections = 1024;
};

// Reads the command line; explains itself and ends the program when it cannot.
Options read_options(int count, char** arguments);

} // namespace host
