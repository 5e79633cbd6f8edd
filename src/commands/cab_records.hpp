#pragma once

#include "service/command.hpp"

namespace commands {

// Any row of table cab, where a company keeps its parameters.
extern const service::Command read_cab_record;
extern const service::Command put_cab_record;

} // namespace commands
