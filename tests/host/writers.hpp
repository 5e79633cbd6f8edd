#pragma once

#include "api_client.hpp"
#include "demo_company.hpp"

#include <functional>
#include <string>
#include <vector>

namespace host {

// Clients that write at once, each through one of several hosts on the same database. Nobody is
// refused for meeting another, and what was acknowledged is there, once.
struct Writers {
    const DemoCompany& company;
    std::vector<int> ports; // of the hosts
    Keys keys;
    int clients = 8;
    int rounds = 10;

    void side_by_side(const std::function<void(ApiClient&, int number)>& work) const;
    void all_send(const std::string& command,
                  const std::function<vti::ibundle(int number, int round)>& parameters) const;
    int count(const std::string& rows) const;
    std::size_t members_of(const std::string& code) const; // of the document in a row of cab

    // Each on a new company.
    void write_settings() const;
    void write_users() const;
    void write_calendars() const;
};

} // namespace host
