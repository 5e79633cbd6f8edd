#pragma once

#include "core/verdict.hpp"

#include <functional>
#include <string_view>

namespace dictionary {

class CompanyDatabase;

// The date of the schema that this program works with. A database holds its own in table ver.
inline constexpr std::string_view program_db_version = "20230502";

// Brings an open database of an older version up to date. Whoever can do that says so here
// before the first database is opened; until then older databases are refused and left as they are.
using UpgradeDatabase = std::function<core::Status(CompanyDatabase& database, std::string_view version)>;
void set_database_upgrade(UpgradeDatabase upgrade);

} // namespace dictionary
