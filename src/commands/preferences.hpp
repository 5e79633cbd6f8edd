#pragma once

#include "service/command.hpp"

namespace commands {

// How client applications look: what each user chose, and the company's defaults.
extern const service::Command read_preferences;
extern const service::Command set_preferences;
extern const service::Command clean_preferences;

} // namespace commands
