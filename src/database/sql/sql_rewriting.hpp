#pragma once

#include "database/engine.hpp"
#include "database/statement.hpp"

#include <string>
#include <string_view>

namespace database {

// Application SQL calls the functions of Access: MID, LEN, CONCAT and MEMO_A_TEXTO(memo, length),
// a memo's first characters as a text. Each engine gets its own forms of them, and Oracle IS NULL
// for a comparison with an empty text; this comes before the translation of the whole statement.
Statement rewrite_sql_dialect(Statement statement, EngineType engine);

bool is_data_statement(std::string_view statement); // select, insert, delete or update

} // namespace database
