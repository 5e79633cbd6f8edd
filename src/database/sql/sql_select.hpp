#pragma once

#include "database/sql/sql_writer.hpp"

namespace database {

// A SELECT cut into its clauses, each without its keyword. Sub-selects stay inside them.
struct SelectParts {
    bool distinct = false;
    SqlRange columns;
    SqlRange from; // with a GROUP BY or ORDER BY that follows it directly
    SqlRange where;
    SqlRange order_by; // behind a WHERE
    SqlRange limit;    // the count of TOP, LIMIT or FETCH
    SqlRange offset;
    SqlRange united;      // all behind UNION
    SqlRange unknown;     // what follows the counts and has no place here
    std::size_t last = 0; // where it ends: with its range or the parenthesis around it
};

// The range begins with the word "select".
SelectParts parse_select(const SqlTokens& tokens, SqlRange range);

} // namespace database
