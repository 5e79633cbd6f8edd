#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <map>
#include <memory>
#include <mutex>
#include <thread>

namespace host {

// Decides how long clients are waited for. The library only notices one that sends nothing; here
// a request has a deadline as a whole, and so has its reply. A connection is left by shutting its
// socket down, which the library then takes for the client's own end.
class Connections {
public:
    Connections(std::size_t most_awaited, std::chrono::seconds deadline);
    ~Connections();

    enum class Stage {
        idle,      // before a request's first line
        arriving,  // before its last byte
        answering, // takes as long as it takes
        sending,
        left,
    };
    class Connection;
    Connection& add(int socket); // whoever was awaited longest makes room
    void remove(const Connection& connection);
    bool enter(Connection& connection, Stage stage); // false when it was left

    void refuse_requests(); // from now on, also those that have begun to arrive
    void wait_for_replies();

private:
    void make_room();
    void watch(std::stop_token stop);

    std::size_t most_awaited_;
    std::chrono::seconds deadline_;
    std::atomic<bool> ending_ = false;
    std::mutex mutex_; // of the list; requests take only that of their own connection
    std::condition_variable_any changed_;
    std::map<int, std::unique_ptr<Connection>> connections_;
    std::jthread watch_;
};

} // namespace host
