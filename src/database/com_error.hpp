#pragma once

#include "ado/error.hpp"

#include <source_location>
#include <string_view>

namespace ado {
class Connection;
}

namespace database {

// Records a database's error with its code, its meaning, who raised it and, as context, the
// statement or the field that it struck. Answers -1.
int report_com_error(const ado::Error& error, std::string_view context = {},
                     std::source_location where = std::source_location::current());

// Records it and also shows it to a user, with the place in the program where it happened.
// Without windows the record remains.
int show_com_error(const ado::Error& error, std::string_view place, std::string_view context = {},
                   std::source_location where = std::source_location::current());

// Records the error of a call that the connection keeps itself: its words name the constraint,
// the column or the syntax. What it did not raise is told by the error's name.
int report_ado_error(const ado::Connection& connection, const ado::Error& error,
                     std::string_view context = {},
                     std::source_location where = std::source_location::current());

} // namespace database
