#pragma once

#include "core/variable.hpp"
#include "database/engine.hpp"

#include <string>

namespace database {

// A value as it stands in a statement's text. Only for texts that are themselves the result;
// a statement that runs binds its values.
std::string sql_literal(const core::Cvar& value, EngineType engine);

} // namespace database
