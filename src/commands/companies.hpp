#pragma once

#include "service/command.hpp"

namespace commands {

// A company is reachable once it is active: it then has a key that its clients show, and a pair
// of RSA keys.
extern const service::Command activate_company;
extern const service::Command deactivate_company;
extern const service::Command company_list;

} // namespace commands
