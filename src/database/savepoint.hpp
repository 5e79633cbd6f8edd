#pragma once

#include "database/transaction_scope.hpp"

#include <functional>

namespace database {

// A place in a transaction to which it can go back: inner scopes cannot undo their part alone. One may
// lie within another; on MariaDB and Oracle a change of a table ends it.
class Savepoint {
public:
    explicit Savepoint(Database& database, std::string name = "part")
        : database_(database)
        , name_(std::move(name))
        , scope_(database)
    {
    }

    [[nodiscard]] int set();
    [[nodiscard]] int release(); // what was done since stays
    [[nodiscard]] int go_back();

private:
    Database& database_;
    std::string name_;
    TransactionScope scope_;
};

// Of a change that fails nothing stays, though the transaction may go on.
[[nodiscard]] int change_wholly(Database& database, const std::function<int()>& change);

} // namespace database
