#pragma once

#include "database/transaction_scope.hpp"

namespace database {

// A place in a transaction to which it can go back: inner scopes cannot undo their part alone. One at a
// time; on MariaDB and Oracle a change of a table ends it.
class Savepoint {
public:
    explicit Savepoint(Database& database)
        : database_(database)
        , scope_(database)
    {
    }

    [[nodiscard]] int set();
    [[nodiscard]] int release(); // what was done since stays
    [[nodiscard]] int go_back();

private:
    Database& database_;
    TransactionScope scope_;
};

} // namespace database
