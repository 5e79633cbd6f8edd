#pragma once

#include "service/command.hpp"

namespace commands {

extern const service::Command read_cab_record;

} // namespace commands
