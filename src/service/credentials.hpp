#pragma once

#include "dictionary/company_database.hpp"
#include "service/command.hpp"
#include "service/database_turn.hpp"
#include "variant/bundle.hpp"

namespace service {

// What credentials are checked with.
struct Access {
    const vti::ibundle& head; // of the request
    const vti::ibundle& parameters;
    const vti::ibundle& settings;
    bool from_public_address; // where nobody may do without credentials
    DatabaseTurn& turn;       // outlives the connection
};

// Connects the company database that the request is for and lets the caller in, or throws the
// reason why not. Answers the company whose key was shown; it is the current one from then on.
int authorize(Credentials credentials, const Access& access, dictionary::CompanyDatabase& database);

// The interface description of a kind of credentials.
enum class Detail { brief, full };
vti::ibundle describe_credentials(Credentials credentials, Detail detail);

} // namespace service
