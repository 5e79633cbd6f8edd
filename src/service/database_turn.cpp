/*
 * Limits how many requests use each database at once. wait_at counts a request into its database's
 * queue or throws after 20 seconds; the destructor counts it out and wakes one that waits. A
 * single mutex guards the map and its counts.
 */
#include "service/database_turn.hpp"

#include "service/errors.hpp"

#include <algorithm>
#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>

namespace service {

namespace {

// As many as connections are kept ready.
const unsigned turns = std::max(16u, 2 * std::thread::hardware_concurrency());
constexpr std::chrono::seconds longest_wait{20};

std::mutex mutex;

} // namespace

struct DatabaseTurn::Queue {
    unsigned taken = 0;
    std::condition_variable given_back;
};

void DatabaseTurn::wait_at(const std::string& database)
{
    if (queue_)
        return;
    // Elements of a std::map do not move, so queue_ stays valid when other databases are added.
    static std::map<std::string, Queue> queues; // only settings name databases
    std::unique_lock lock{mutex};
    Queue& queue = queues[database];
    if (!queue.given_back.wait_for(lock, longest_wait, [&] { return queue.taken < turns; }))
        throw no_connection_exception();
    ++queue.taken;
    queue_ = &queue;
}

DatabaseTurn::~DatabaseTurn()
{
    if (!queue_)
        return;
    std::unique_lock lock{mutex};
    --queue_->taken;
    // Unlocked first, so that the woken thread does not run into a mutex that is still held.
    lock.unlock();
    queue_->given_back.notify_one();
}

} // namespace service
