#pragma once

#include "service/command.hpp"

namespace commands {

// The web service's settings of a company: one document with an object for each application.
extern const service::Command read_service_settings;
extern const service::Command put_service_settings;
extern const service::Command add_service_settings;
extern const service::Command override_service_settings;

} // namespace commands
