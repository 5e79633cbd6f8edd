#pragma once

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <map>
#include <mutex>
#include <thread>

namespace host {

// Decides how long clients are waited for. The library only notices one that sends nothing; here
// a request has a deadline as a whole, and so has its reply. A connection is left by shutting its
// socket down, which the library then takes for the client's own end.
class Connections {
public:
    Connections(std::size_t most_awaited, std::chrono::seconds deadline);

    enum class Stage {
        idle,      // before a request's first line
        arriving,  // before its last byte
        answering, // takes as long as it takes
        sending,
        left,
    };
    void add(int socket); // whoever was awaited longest makes room
    void remove(int socket);
    bool enter(int socket, Stage stage); // false when the connection was left

    void refuse_requests(); // from now on, also those that have begun to arrive
    void wait_for_replies();

private:
    struct Connection {
        Stage stage = Stage::idle;
        int looks = 0;           // of the watch, since it entered the stage
        std::uint64_t place = 0; // in the order in which clients began to be awaited

        bool is_awaited() const { return stage == Stage::idle || stage == Stage::arriving; }
        bool is_served() const { return stage == Stage::answering || stage == Stage::sending; }
    };
    static void leave(int socket, Connection& connection);
    void make_room();
    bool is_late(const Connection& connection) const;
    void watch(std::stop_token stop);

    std::size_t most_awaited_;
    std::chrono::seconds deadline_;
    std::mutex mutex_;
    std::condition_variable_any changed_;
    std::map<int, Connection> connections_;
    std::uint64_t places_ = 0;
    bool ending_ = false;
    std::jthread watch_;
};

} // namespace host
