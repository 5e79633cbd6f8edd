#include "ado/connection_pool.hpp"

#include "ado/node_failures.hpp"
#include "ado/odbc_driver.hpp"

#include <malloc.h>
#include <sqlite3.h>

#include <algorithm>

namespace ado {

using namespace std::chrono_literals;

namespace {

// An open company database takes some 6 MB and three files.
constexpr std::size_t most_databases = 200;
const std::size_t most_spare = std::max(16u, 2 * std::thread::hardware_concurrency());
constexpr std::chrono::seconds spare_for_others = 30s; // when it was idle so long

constexpr std::chrono::milliseconds between_attempts = 200ms;

std::chrono::seconds longest_refusal(const Error& error)
{
    if (is_out_of_connections(error))
        return 10s; // other hosts close their idle ones meanwhile
    const bool is_in_use = error.source == "SQLite" && (error.number & 0xFF) == SQLITE_BUSY;
    return is_in_use ? 15s : 0s;
}

// A server has few connections for all its hosts, and opens one soon.
std::chrono::seconds longest_unasked(const Driver& driver)
{
    return dynamic_cast<const OdbcDriver*>(&driver) ? 5s : 300s;
}

} // namespace

ConnectionPool& ConnectionPool::instance()
{
    static ConnectionPool pool;
    return pool;
}

ConnectionPool::ConnectionPool()
    : clock_([this](std::stop_token stop) { close_unasked(stop); })
{
}

ConnectionPool::~ConnectionPool()
{
    clock_ = {};
    for (auto& [target, database] : databases_)
        while (!database.idle.empty())
            database.take_longest_idle();
}

std::unique_ptr<Driver> ConnectionPool::take(const std::string& target, const Open& open,
                                             std::chrono::milliseconds longest_wait)
{
    std::unique_ptr<Driver> driver = begin_use(target, longest_wait);
    try {
        for (const Clock::time_point start = Clock::now();;) {
            if (driver && driver->is_alive())
                return driver;
            if (driver) {
                driver.reset();
                // The others are older, and to ask each of them of a server that hangs would take minutes.
                Closing older;
                Lock lock{mutex_};
                older.swap(databases_[target].idle);
            }
            try {
                return open();
            } catch (const Error& error) {
                if (Clock::now() >= start + longest_refusal(error))
                    throw;
            }
            Lock lock{mutex_};
            driver = wait_for_idle(databases_[target], between_attempts, lock);
        }
    } catch (...) {
        give(target, std::move(driver));
        throw;
    }
}

// Nothing when a connection is to be opened.
std::unique_ptr<Driver> ConnectionPool::begin_use(const std::string& target,
                                                  std::chrono::milliseconds longest_wait)
{
    Closing closing;
    Lock lock{mutex_};
    Database& database = databases_[target];
    look_at_file(database, closing, lock);
    if (database.idle.empty() && (database.busy == 0 || has_room_for_spare()))
        longest_wait = {};
    std::unique_ptr<Driver> driver = wait_for_idle(database, longest_wait, lock);
    ++database.busy;
    ++database.uses;
    database.stamp.clear();
    if (!driver)
        close_surplus(closing);
    has_closed_ |= !closing.empty();
    return driver;
}

// Without a stamp others are busy, and nothing can be told from a file that changes. This may read from a
// disk, so only those wait who ask for the same database.
void ConnectionPool::look_at_file(Database& database, Closing& closing, Lock& lock)
{
    database.looked_at.wait(lock, [&] { return !database.is_looked_at; });
    if (database.stamp.empty() || database.idle.empty())
        return;
    const std::string stamp = std::exchange(database.stamp, {});
    std::vector<Idle> idle = std::exchange(database.idle, {});
    database.busy += idle.size();
    database.is_looked_at = true;
    lock.unlock();
    const bool is_current = idle.back().driver->is_current(stamp); // it is the next one to be used
    if (!is_current)
        for (Idle& outdated : idle)
            outdated.driver->is_current(stamp); // each must learn it before it closes
    lock.lock();
    database.busy -= idle.size();
    database.is_looked_at = false;
    for (std::size_t others = 1; is_current && others < idle.size(); ++others)
        database.returned.notify_one(); // the caller takes one himself
    (is_current ? database.idle : closing) = std::move(idle);
    database.looked_at.notify_all();
}

// The last one that came back: what it has read is still in its memory.
std::unique_ptr<Driver> ConnectionPool::wait_for_idle(Database& database, std::chrono::milliseconds longest,
                                                      Lock& lock)
{
    auto is_there = [&] { return !database.idle.empty(); };
    if (!is_there() && (longest == 0ms || !database.returned.wait_for(lock, longest, is_there)))
        return nullptr;
    std::unique_ptr<Driver> driver = std::move(database.idle.back().driver);
    database.idle.pop_back();
    return driver;
}

void ConnectionPool::give(const std::string& target, std::unique_ptr<Driver> driver)
{
    Lock lock{mutex_};
    Database& database = databases_[target];
    if (driver)
        settle(database, *driver, lock);
    --database.busy;
    if (driver) {
        database.idle.push_back({std::move(driver), Clock::now()});
        database.returned.notify_one();
    } else if (database.busy == 0) {
        // Nobody is left to settle the database but the engine itself, when all are closed.
        database.idle.clear();
    }
}

// This may write to a disk, so others go on meanwhile. What they leave behind is settled here as well.
void ConnectionPool::settle(Database& database, Driver& driver, Lock& lock)
{
    for (int uses = 0; database.busy == 1 && database.uses != uses;) {
        uses = database.uses;
        lock.unlock();
        std::string stamp = driver.settle();
        lock.lock();
        if (database.uses == uses)
            database.stamp = std::move(stamp);
    }
}

std::size_t ConnectionPool::count(const std::function<std::size_t(const Database&)>& counted) const
{
    std::size_t sum = 0;
    for (const auto& [target, database] : databases_)
        if (database.open() != 0)
            sum += counted(database);
    return sum;
}

std::size_t ConnectionPool::spare() const
{
    return count([](const Database& database) { return database.open() - 1; });
}

ConnectionPool::Database* ConnectionPool::longest_idle(std::size_t least_open)
{
    Database* longest = nullptr;
    for (auto& [target, database] : databases_)
        if (!database.idle.empty() && database.open() >= least_open &&
            (!longest || database.idle_since() < longest->idle_since()))
            longest = &database;
    return longest;
}

bool ConnectionPool::has_room_for_spare()
{
    if (spare() < most_spare)
        return true;
    const Database* longest = longest_idle(2);
    return longest && Clock::now() - longest->idle_since() > spare_for_others;
}

void ConnectionPool::close_surplus(Closing& closing)
{
    auto databases = [&] { return count([](const Database&) { return 1; }); };
    for (Database* longest; spare() > most_spare && (longest = longest_idle(2));)
        closing.push_back(longest->take_longest_idle());
    for (Database* longest; databases() > most_databases && (longest = longest_idle(1));)
        closing.push_back(longest->take_longest_idle());
}

void ConnectionPool::close_unasked(std::stop_token stop)
{
    Lock lock{mutex_};
    while (!ending_.wait_for(lock, stop, 1s, [&] { return stop.stop_requested(); })) {
        Closing closing;
        close_surplus(closing);
        for (auto& [target, database] : databases_)
            while (!database.idle.empty() &&
                   Clock::now() - database.idle_since() > longest_unasked(*database.idle.front().driver))
                closing.push_back(database.take_longest_idle());
        const bool has_closed = std::exchange(has_closed_, false) || !closing.empty();
        lock.unlock();
        closing.clear();
        if (has_closed)
            ::malloc_trim(0); // their memory lies between that of others, where malloc would keep it
        lock.lock();
    }
}

ConnectionPool::Idle ConnectionPool::Database::take_longest_idle()
{
    if (!stamp.empty())
        idle.front().driver->is_current(stamp); // one that is outdated must learn it before it closes
    Idle longest = std::move(idle.front());
    idle.erase(idle.begin());
    return longest;
}

} // namespace ado
