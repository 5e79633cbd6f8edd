#pragma once

#include "ado/sql_tokens.hpp"
#include "database/statement.hpp"

namespace database {

using ado::SqlRange;
using ado::SqlToken;
using ado::SqlTokens;

// Writes a statement anew out of its old text. What is copied brings its bound values along.
class SqlWriter {
public:
    SqlWriter(const Statement& source, const SqlTokens& tokens);

    void write(std::string_view text) { result_.text += text; }
    void copy(SqlRange range);            // with the blanks behind each token
    void copy_blanks(std::size_t behind); // only those behind this token
    void trim();                          // takes the blanks at the end away
    void begin_clause(std::string_view keyword);

    Statement take() { return std::move(result_); }

private:
    const Statement& source_;
    const SqlTokens& tokens_;
    Statement result_{std::string{}};
};

} // namespace database
