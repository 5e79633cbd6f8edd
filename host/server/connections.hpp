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
    Connections(std::size_t most_awaited, std::size_t most_bytes, std::chrono::seconds deadline);
    ~Connections();

    enum class Stage {
        idle,      // before a request's first line
        arriving,  // before its last byte
        answering, // takes as long as it takes
        sending,
        left,
    };
    class Connection;
    Connection& add(int socket); // others make room when there are too many
    void remove(const Connection& connection);
    // These answer false when the connection was left.
    bool enter(Connection& connection, Stage stage);
    bool hold(Connection& connection, std::size_t bytes); // of a body, until its answer is there

    void refuse_requests(); // from now on, also those that have begun to arrive
    void wait_for_replies();

private:
    // Of those that hold so much; false when there are no more of them than may stay.
    bool leave_longest_awaited(std::size_t least_bytes, std::size_t most_awaited);
    void watch(std::stop_token stop);

    std::size_t most_awaited_;
    std::size_t most_bytes_;
    std::chrono::seconds deadline_;
    std::atomic<bool> ending_ = false;
    std::atomic<std::size_t> bytes_ = 0; // that all hold together
    std::mutex mutex_;                   // of the list; requests take only that of their own connection
    std::condition_variable_any changed_;
    std::map<int, std::unique_ptr<Connection>> connections_;
    std::jthread watch_;
};

} // namespace host
