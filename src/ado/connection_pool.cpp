#include "ado/connection_pool.hpp"

#include <algorithm>
#include <thread>

namespace ado {

namespace {

// As many as the processors keep busy.
const std::size_t most_idle = std::max(16u, 2 * std::thread::hardware_concurrency());
constexpr std::chrono::minutes longest_idle{5};

} // namespace

ConnectionPool& ConnectionPool::instance()
{
    static ConnectionPool pool;
    return pool;
}

ConnectionPool::~ConnectionPool()
{
    std::ranges::for_each(idle_, is_current);
}

std::unique_ptr<Driver> ConnectionPool::take(const std::string& target, const Open& open)
{
    std::unique_lock lock{mutex_};
    Database& database = databases_[target];
    auto is_mine = [&](const Idle& idle) { return idle.database == &database; };
    // What holds for one of them holds for all; each that is outdated must learn it before it closes.
    if (auto first = std::ranges::find_if(idle_, is_mine); first != idle_.end() && !is_current(*first))
        std::erase_if(idle_, [&](const Idle& idle) { return is_mine(idle) && !is_current(idle); });
    ++database.busy;
    ++database.uses;
    database.stamp.clear();
    std::unique_ptr<Driver> driver;
    if (auto last = std::find_if(idle_.rbegin(), idle_.rend(), is_mine); last != idle_.rend()) {
        driver = std::move(last->driver);
        idle_.erase(std::next(last).base());
    }
    lock.unlock();
    try {
        if (driver) {
            if (driver->is_alive())
                return driver;
            driver.reset();
            // The others are older, and to ask each of them of a server that hangs would take minutes.
            lock.lock();
            std::erase_if(idle_, is_mine);
            lock.unlock();
        }
        return open();
    } catch (...) {
        give(target, std::move(driver));
        throw;
    }
}

void ConnectionPool::give(const std::string& target, std::unique_ptr<Driver> driver)
{
    std::vector<Idle> closing; // without the lock
    std::unique_lock lock{mutex_};
    Database& database = databases_[target];
    bool is_last = --database.busy == 0;
    auto now = std::chrono::steady_clock::now();
    if (driver) {
        if (is_last)
            settle(database, *driver, lock);
        idle_.push_back({&database, std::move(driver), now});
    } else if (is_last) {
        // Nobody is left to settle the database but the engine itself, when all are closed.
        std::erase_if(idle_, [&](const Idle& idle) { return idle.database == &database; });
    }
    while (!idle_.empty() && (idle_.size() > most_idle || now - idle_.front().since > longest_idle)) {
        is_current(idle_.front());
        closing.push_back(std::move(idle_.front()));
        idle_.erase(idle_.begin());
    }
}

// This may write to a disk, so other databases go on meanwhile. Whoever takes a connection to
// this one in the meantime settles it again.
void ConnectionPool::settle(Database& database, Driver& driver, std::unique_lock<std::mutex>& lock)
{
    int uses = database.uses;
    lock.unlock();
    std::string stamp;
    {
        std::lock_guard one_at_a_time{database.settling};
        stamp = driver.settle();
    }
    lock.lock();
    if (database.uses == uses)
        database.stamp = std::move(stamp);
}

// Without a stamp another connection is busy, and nothing can be told from a file that changes.
bool ConnectionPool::is_current(const Idle& idle)
{
    return idle.database->stamp.empty() || idle.driver->is_current(idle.database->stamp);
}

} // namespace ado
