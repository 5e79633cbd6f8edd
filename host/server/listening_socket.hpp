#pragma once

#include "options.hpp"

namespace host {

struct ListeningSocket {
    int descriptor;
    int port; // the system chooses one for port 0
};

// Throws a std::runtime_error that tells the operator why it cannot be had.
ListeningSocket listen_on(const Address& address);

} // namespace host
