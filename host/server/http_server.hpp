#pragma once

#include "connection.hpp"
#include "worker_threads.hpp"

#include <map>
#include <memory>
#include <mutex>

namespace host {

// The library reads requests and writes replies; this server decides which thread does so. A few
// threads answer whatever has arrived, and as long as there is more, none of them sleeps. A client
// that is slow to send its request or to take its reply gets a thread of its own. Connections that
// wait for their next request cost nothing, however many there are.
class HttpServer : public httplib::Server {
public:
    explicit HttpServer(std::size_t most_slow_clients);
    ~HttpServer() override;

    bool listen_on(const std::string& host, int& port); // port 0 becomes the one that was free
    void serve();                                       // until the end
    void end();                                         // running requests are answered first

private:
    using ConnectionPointer = std::shared_ptr<Connection>;
    struct Waiting {
        ConnectionPointer connection;
        std::chrono::steady_clock::time_point until;
    };

    bool process_and_close_socket(socket_t socket) override;
    void wait_for_request(ConnectionPointer connection);
    void answer_requests();
    ConnectionPointer take(socket_t socket);
    void leave_silent_clients();
    void answer(ConnectionPointer connection);
    void answer_slowly(const ConnectionPointer& connection, bool stays);
    bool answer_one(Connection& connection); // whether the client stays

    WorkerThreads slow_clients_;
    int events_;
    int end_; // readable from then on
    std::mutex mutex_;
    std::map<socket_t, Waiting> waiting_;
    std::chrono::steady_clock::time_point next_look_{};
    bool ending_ = false;
};

} // namespace host
