#pragma once

#include "core/verdict.hpp"

namespace dictionary {
class CompanyDatabase;
}

namespace upgrade {

// Under Linux, upgrades did not see tables with capitals in their names (database/schema/table_names.hpp).
// Does what they missed in a database of today's version, as far as its rows still allow it.
core::Status recover_passed_over_tables(dictionary::CompanyDatabase& database);

} // namespace upgrade
