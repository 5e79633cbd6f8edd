#pragma once

#include "ado/driver.hpp"

#include <chrono>
#include <functional>
#include <map>
#include <mutex>

namespace ado {

// Opening a company database costs a thousand times what a query does, so idle connections
// wait here to be handed out again. They are told apart by what they connect to: a file, or a
// whole connection text with its credentials.
class ConnectionPool {
public:
    static ConnectionPool& instance();
    ~ConnectionPool();

    using Open = std::function<std::unique_ptr<Driver>()>;
    std::unique_ptr<Driver> take(const std::string& target, const Open& open);
    // Without a transaction; nothing for one that is not worth keeping.
    void give(const std::string& target, std::unique_ptr<Driver> driver);

private:
    struct Database {
        int busy = 0;
        int uses = 0;
        std::string stamp; // since its last busy connection came back
        std::mutex settling;
    };
    struct Idle {
        Database* database;
        std::unique_ptr<Driver> driver;
        std::chrono::steady_clock::time_point since;
    };
    void settle(Database& database, Driver& driver, std::unique_lock<std::mutex>& lock);
    static bool is_current(const Idle& idle);

    std::mutex mutex_;
    std::map<std::string, Database> databases_;
    std::vector<Idle> idle_; // the longest idle first
};

} // namespace ado
