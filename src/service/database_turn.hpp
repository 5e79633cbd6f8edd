#pragma once

#include <string>

namespace service {

// More requests at once than a few make each other slower, and each takes a connection. The others
// wait for their turn, at each database by itself: one that hangs holds up no other.
class DatabaseTurn {
public:
    DatabaseTurn() = default;
    ~DatabaseTurn();
    DatabaseTurn(const DatabaseTurn&) = delete;
    DatabaseTurn& operator=(const DatabaseTurn&) = delete;

    // Throws that there is no connection when the turn does not come. Who has his turn keeps it.
    void wait_at(const std::string& database);

private:
    struct Queue;
    Queue* queue_ = nullptr;
};

} // namespace service
