#pragma once

#include "ado/driver.hpp"

#include <chrono>
#include <condition_variable>
#include <functional>
#include <map>
#include <mutex>
#include <thread>

namespace ado {

// Opening a company database costs a thousand times what a query does, so idle connections
// wait here to be handed out again, until nobody has asked for them for a while. They are told
// apart by what they connect to: a file, or a whole connection text with its credentials.
//
// An open company database also takes much memory. Each keeps one connection; the spare ones beside
// it go to the databases that are asked most.
class ConnectionPool {
public:
    static ConnectionPool& instance();
    ~ConnectionPool();

    using Open = std::function<std::unique_ptr<Driver>()>;
    // Who can wait gets a busy one that comes back rather than a spare one that there is no room for.
    std::unique_ptr<Driver> take(const std::string& target, const Open& open,
                                 std::chrono::milliseconds longest_wait = {});
    // Without a transaction; nothing for one that is not worth keeping.
    void give(const std::string& target, std::unique_ptr<Driver> driver);

private:
    using Clock = std::chrono::steady_clock;
    struct Idle {
        std::unique_ptr<Driver> driver;
        Clock::time_point since;
    };
    struct Database {
        std::vector<Idle> idle; // the longest idle first
        std::condition_variable returned, looked_at;
        std::size_t busy = 0;
        int uses = 0;
        std::string stamp;         // since its last busy connection came back
        bool is_looked_at = false; // whether that still holds

        std::size_t open() const { return busy + idle.size(); }
        Clock::time_point idle_since() const { return idle.front().since; }
        Idle take_longest_idle(); // to close it
    };
    using Lock = std::unique_lock<std::mutex>;
    using Closing = std::vector<Idle>; // without the lock

    ConnectionPool();
    std::unique_ptr<Driver> begin_use(const std::string& target, std::chrono::milliseconds longest_wait);
    static void look_at_file(Database& database, Closing& closing, Lock& lock);
    static std::unique_ptr<Driver> wait_for_idle(Database& database, std::chrono::milliseconds longest,
                                                 Lock& lock);
    static void settle(Database& database, Driver& driver, Lock& lock);
    std::size_t count(const std::function<std::size_t(const Database&)>& counted) const;
    std::size_t spare() const;
    Database* longest_idle(std::size_t least_open);
    bool has_room_for_spare();
    void close_surplus(Closing& closing);
    void close_unasked(std::stop_token stop);

    std::mutex mutex_;
    std::map<std::string, Database> databases_;
    bool has_closed_ = false; // since the clock last looked
    std::condition_variable_any ending_;
    std::jthread clock_;
};

} // namespace ado
