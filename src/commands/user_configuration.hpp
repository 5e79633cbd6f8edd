#pragma once

#include "service/command.hpp"

namespace commands {

// Sets up a user in one request: who he is, for whom he acts and what he may do.
extern const service::Command configure_user;

} // namespace commands
