#pragma once

#include "service/command.hpp"

namespace commands {

// The code lists that clients show in their pickers.
extern const service::Command auxiliary_list;
extern const service::Command concept_list;
extern const service::Command accessible_concept_list;
extern const service::Command resource_list;
extern const service::Command series_list;
extern const service::Command state_list;

} // namespace commands
