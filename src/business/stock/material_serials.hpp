#pragma once

#include "dictionary/company_database.hpp"

namespace business {

using dictionary::CompanyDatabase;

// Takes the serial numbers and batches of a line of a warehouse document (30), a consumption report
// (49) or a rental report (50) back to where they were, and deletes their rows.
int undo_material_serials(CompanyDatabase& database, int document_type, int line);

} // namespace business
