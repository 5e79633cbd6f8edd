#pragma once

#include "dictionary/company_database.hpp"

#include <span>
#include <string>

namespace admin {

using Arguments = std::span<const std::string>; // the first one describes the database

[[nodiscard]] int create_database(Arguments arguments);
[[nodiscard]] int create_database_of_companies(Arguments arguments); // behind "--companies"
[[nodiscard]] int check_database(Arguments arguments);
[[nodiscard]] int regenerate_indexes(Arguments arguments);

// "data/company.db (SQLITE)" as the connection string of a database.
std::string connection_string(const std::string& descriptor);

} // namespace admin
