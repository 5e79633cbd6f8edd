#pragma once

#include "service/command.hpp"

namespace commands {

// Every command of the web API.
extern const service::Commands all;

} // namespace commands
