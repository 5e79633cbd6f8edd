#pragma once

#include "database/database.hpp"

#include <string_view>

namespace database {

// Makes the sequences from which new rows get their ids, one for each table, starting behind
// its highest id; or only removes them. What fails is traced, and the work goes on.
enum class SequenceWork { drop, recreate };
[[nodiscard]] int manage_sequences(Database& database, SequenceWork work,
                                   std::string_view tables_without_cache = {});

} // namespace database
