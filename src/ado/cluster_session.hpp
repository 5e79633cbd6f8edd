#pragma once

#include "ado/driver.hpp"

#include <string>

namespace ado {

// A commit whose answer was lost, for another node to tell what became of it.
struct LostCommit {
    std::string session; // empty when nobody counted its commits
    int number = 0;

    // One that is not stored by then never will be, though its own node may still be at it.
    bool is_stored(Driver& other_node) const;
};

// What a transaction needs on a node of a cluster beside what a single server gives. The cluster
// undoes one of two transactions that change the same row on different nodes, and when it does so
// while a statement is prepared, it tells nobody: the rest would be stored alone. But a savepoint
// from the beginning is gone then. And since a node can die at a commit, each session counts its
// commits in a row of the database, which the other nodes know if they know the commit.
class ClusterSession {
public:
    explicit ClusterSession(Driver& node);

    void begin(); // behind the node's own beginning
    bool is_undone();
    void prepare_commit(); // throws a deadlock when the transaction was undone
    LostCommit last_commit() const;

    static Error deadlock(const std::string& engine);

private:
    bool release();

    Driver& node_;
    std::string id_;
    int commits_ = 0;
    bool counts_commits_ = false;
};

} // namespace ado
