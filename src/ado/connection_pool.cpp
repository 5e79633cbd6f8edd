#include "ado/connection_pool.hpp"

namespace ado {

namespace {

constexpr std::size_t most_idle = 8; // for each database
constexpr std::chrono::minutes longest_idle{5};

} // namespace

ConnectionPool& ConnectionPool::instance()
{
    static ConnectionPool pool;
    return pool;
}

ConnectionPool::~ConnectionPool()
{
    for (auto& [target, shelf] : shelves_)
        close_idle(shelf, Clock::time_point::max());
}

std::unique_ptr<Driver> ConnectionPool::take(const std::string& target, const Open& open)
{
    std::unique_lock lock{mutex_};
    Shelf& shelf = shelves_[target];
    close_idle(shelf, Clock::now() - longest_idle);
    ++shelf.busy;
    ++shelf.uses;
    shelf.stamp.clear();
    while (!shelf.idle.empty()) {
        std::unique_ptr<Driver> driver = std::move(shelf.idle.back().driver);
        shelf.idle.pop_back();
        lock.unlock();
        if (driver->is_alive())
            return driver;
        driver.reset();
        lock.lock();
    }
    lock.unlock();
    try {
        return open();
    } catch (...) {
        lock.lock();
        --shelf.busy;
        throw;
    }
}

void ConnectionPool::give(const std::string& target, std::unique_ptr<Driver> driver)
{
    std::unique_lock lock{mutex_};
    Shelf& shelf = shelves_[target];
    --shelf.busy;
    if (driver && shelf.busy == 0)
        settle(shelf, *driver, lock);
    if (driver && shelf.idle.size() < most_idle)
        shelf.idle.push_back({std::move(driver), Clock::now()});
    for (auto& [other, idle_shelf] : shelves_)
        close_idle(idle_shelf, Clock::now() - longest_idle);
}

// This may write to a disk, so other databases go on meanwhile. Whoever takes a connection to
// this one in the meantime settles it again.
void ConnectionPool::settle(Shelf& shelf, Driver& driver, std::unique_lock<std::mutex>& lock)
{
    int uses = shelf.uses;
    lock.unlock();
    std::string stamp;
    {
        std::lock_guard one_at_a_time{shelf.settling};
        stamp = driver.settle();
    }
    lock.lock();
    if (shelf.uses == uses)
        shelf.stamp = std::move(stamp);
}

// Without a stamp a connection is busy, and nothing can be told from a file that changes.
void ConnectionPool::close_idle(Shelf& shelf, Clock::time_point older_than)
{
    std::erase_if(shelf.idle, [&](const Idle& idle) {
        bool is_current = shelf.stamp.empty() || idle.driver->is_current(shelf.stamp);
        return !is_current || idle.since < older_than;
    });
}

} // namespace ado
