#pragma once

#include "ado/connection_text.hpp"

#include <string>

namespace ado {

// What the ODBC driver manager is told for a connection text: the installed driver, its names
// for the same things, and the settings that this system relies on. Throws an Error when no
// driver speaks to that database.
std::string odbc_text(const ConnectionText& text);

} // namespace ado
