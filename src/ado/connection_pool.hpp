#pragma once

#include "ado/driver.hpp"

#include <chrono>
#include <functional>
#include <map>
#include <mutex>

namespace ado {

// Opening a company database costs a thousand times what a query does, so idle connections
// wait here to be handed out again. They are kept by what they connect to: a file, or a whole
// connection text with its credentials.
class ConnectionPool {
public:
    static ConnectionPool& instance();
    ~ConnectionPool();

    using Open = std::function<std::unique_ptr<Driver>()>;
    std::unique_ptr<Driver> take(const std::string& target, const Open& open);
    // Without a transaction; nothing for one that is not worth keeping.
    void give(const std::string& target, std::unique_ptr<Driver> driver);

private:
    using Clock = std::chrono::steady_clock;
    struct Idle {
        std::unique_ptr<Driver> driver;
        Clock::time_point since;
    };
    struct Shelf {
        std::vector<Idle> idle;
        int busy = 0;
        int uses = 0;
        std::string stamp; // of the database since its last busy connection came back
        std::mutex settling;
    };
    void settle(Shelf& shelf, Driver& driver, std::unique_lock<std::mutex>& lock);
    void close_idle(Shelf& shelf, Clock::time_point older_than);

    std::mutex mutex_;
    std::map<std::string, Shelf> shelves_;
};

} // namespace ado
