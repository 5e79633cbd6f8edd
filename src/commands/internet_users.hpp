#pragma once

#include "service/command.hpp"

namespace commands {

// The logins with which people use the web and mobile clients.
extern const service::Command internet_user_list;
extern const service::Command read_internet_user;
// For all that had access before there were internet users.
extern const service::Command create_internet_users;

} // namespace commands
