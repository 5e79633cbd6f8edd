#pragma once

#include "database/statement.hpp"

#include <string>
#include <string_view>

namespace upgrade {

// An update that can also be run for some of its rows alone.
class RangedUpdate {
public:
    explicit RangedUpdate(const database::Statement& statement);

    const std::string& table() const { return table_; } // empty when the statement is no update
    database::Statement of_rows(int first_id, int last_id) const;

private:
    std::string table_;
    database::Statement limited_; // but for the range
};

} // namespace upgrade
