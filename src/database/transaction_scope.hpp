#pragma once

#include <cstdint>
#include <string>

namespace database {

class Database;

// Groups statements: all are stored or none. Scopes nest, also across functions that know
// nothing of each other: the outermost one decides, the inner ones only count.
//
//     TransactionScope scope{database};
//     if (scope.begin_transaction() != 0)
//         return -1;
//     ...                                  // an early return undoes the work
//     return scope.commit_transaction();
class TransactionScope {
public:
    explicit TransactionScope(Database& database)
        : database_(database)
    {
    }
    ~TransactionScope();
    TransactionScope(const TransactionScope&) = delete;
    TransactionScope& operator=(const TransactionScope&) = delete;

    int begin_transaction();
    int commit_transaction();
    int rollback_transaction();

private:
    enum class State { idle, open, failed };
    enum class End { commit, rollback };
    int close(End end);

    Database& database_;
    State state_ = State::idle;
    std::uint64_t stamp_ = 0; // of the connection on which it began
    std::string reason_;      // why the beginning failed
};

} // namespace database
