#pragma once

#include <chrono>
#include <functional>

namespace ado {
class Connection;
}

namespace database {

// Runs work on another thread while this one keeps its windows alive, and calls `meanwhile` every 10 ms
// with the time that has passed. Throws what the work throws.
using Meanwhile = std::function<void(std::chrono::milliseconds waited)>;
void wait_for(const std::function<void()>& work, const Meanwhile& meanwhile);

enum class Interruption {
    by_escape,          // a short wait shows nothing, a longer one the wait cursor
    by_progress_window, // the caller's, which shows the time that has passed
};

// The same for a statement that the user may cancel. Answers whether he did: how the work ended is
// then of no interest.
bool is_interrupted(ado::Connection& connection, Interruption how, const std::function<void()>& work);

} // namespace database
