#pragma once

#include "dictionary/company_database.hpp"

#include <string>

namespace service {

// Opens a company database for a request. What the upgrade of an older one warns of also goes to the
// service's log.
core::Status open_company(dictionary::CompanyDatabase& database, const std::string& connection_text);

} // namespace service
