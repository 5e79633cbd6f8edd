#pragma once

#include "database/database.hpp"

#include <string_view>

namespace database {

// Writes columns of one table from the rows of another. Rows without a partner stay as they are.
struct JoinedUpdate {
    std::string_view table;
    std::string_view source;
    std::string_view join;        // "lin.proide=pro.ide"
    std::string_view assignments; // "pre=pre2,est=0": each a column of the source or a number
    Statement condition = "";     // on the table, further to the join
};

[[nodiscard]] int update_join(Database& database, const JoinedUpdate& update, int* changed_rows = nullptr,
                              SqlTrace trace = SqlTrace::off);

// Its text for an engine; empty, with an error recorded, when an assignment has no "=".
Statement joined_update_statement(const JoinedUpdate& update, EngineType engine);

} // namespace database
