#pragma once

#include "ado/connection_text.hpp"

#include <string>
#include <vector>

namespace ado {

// What the ODBC driver manager is told for a connection text: the installed driver, its names
// for the same things, and the settings that this system relies on. Throws an Error when no
// driver speaks to that database. "Server=db1:3306,db2:3306" names the nodes of a cluster: each has
// a text of its own.
std::vector<std::string> odbc_texts(const ConnectionText& text);

} // namespace ado
