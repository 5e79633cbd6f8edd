#pragma once

#include "database/engine.hpp"
#include "database/statement.hpp"

#include <string>
#include <string_view>

namespace database {

// Every engine has its own words for deleting rows. "delete from con", to which a condition may
// be added; and the statement of TableDefinition::delete_joined.
std::string delete_sql(std::string_view table, EngineType engine);
Statement delete_joined_sql(std::string_view table, std::string_view other, std::string_view link,
                            const Statement& condition, EngineType engine);

} // namespace database
