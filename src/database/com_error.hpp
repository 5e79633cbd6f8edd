#pragma once

#include "ado/error.hpp"

#include <source_location>
#include <string_view>

namespace database {

// Records a database's error with its code, its meaning, who raised it and, as context, the
// statement or the field it struck. Answers -1.
int report_com_error(const ado::Error& error, std::string_view context = {},
                     std::source_location where = std::source_location::current());

} // namespace database
