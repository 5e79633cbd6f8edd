#pragma once

#include "dictionary/company_database.hpp"

#include <string>

namespace service {

// Opens a company database for a request. What the upgrade of an older one warns of also goes to the
// service's log. 0, or -1 with the reason in the last-error record.
core::Status open_company(dictionary::CompanyDatabase& database, const std::string& connection_text);

} // namespace service
