#pragma once

#include "database/engine.hpp"
#include "database/statement.hpp"

#include <string>
#include <string_view>

namespace database {

// Application SQL calls the functions of Access: MID, LEN, CONCAT and MEMO_A_TEXTO(memo, length),
// a memo's first characters as a text. Each engine gets its own forms of them; this comes before
// the translation of the whole statement.
Statement rewrite_sql_dialect(Statement statement, EngineType engine);

// Column types and simple queries written for Access or SQL Server, for Oracle.
Statement to_oracle_sql(const Statement& statement);

bool is_data_statement(std::string_view statement); // select, insert, delete or update

} // namespace database
