#pragma once

#include "database/database.hpp"

#include <set>
#include <string>
#include <string_view>

namespace database {

// Foreign keys that people have added to a MySQL or MariaDB database. No text that one of them joins changes
// its collation, so they are put aside meanwhile. A table of their own remembers them until they are back,
// whatever interrupts the change.

// Those on texts of another collation, as far as they lead to one of these tables or of the dictionary. What
// they join must change together and is added, also where an interrupted change has put them aside.
[[nodiscard]] int put_keys_aside(Database& database, std::string_view collation,
                                 std::set<std::string>& tables);

// One that its rows no longer allow stays off, with a warning, until a later call finds that they do.
[[nodiscard]] int bring_keys_back(Database& database);

} // namespace database
