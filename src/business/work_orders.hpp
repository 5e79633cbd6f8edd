#pragma once

#include "dictionary/company_database.hpp"

namespace business {

using dictionary::CompanyDatabase;

// The work order that was made from a sales order's line: 0 when there is none, -1 after an error.
int work_order_of_order_line(CompanyDatabase& database, int order_line);

} // namespace business
