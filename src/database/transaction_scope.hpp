#pragma once

#include <memory>
#include <string>

namespace ado {
class Connection;
}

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

    static int depth(const Database& database); // how many are open
    static bool is_open(const Database& database) { return depth(database) > 0; }

    [[nodiscard]] int begin_transaction();
    [[nodiscard]] int commit_transaction() { return close(End::commit); }
    int rollback_transaction() { return close(End::rollback); }

private:
    enum class State { idle, open, failed };
    enum class End { commit, rollback };
    int close(End end);

    Database& database_;
    State state_ = State::idle;
    std::shared_ptr<ado::Connection> connection_; // on which it began
    std::string reason_;                          // why the beginning failed
};

} // namespace database
