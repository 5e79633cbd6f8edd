#pragma once

#include <httplib.h>

#include <mutex>
#include <set>

namespace host {

// The library's server, but a connection that waits for its client's next request costs nothing,
// however many wait, and none of them holds up the end.
class HttpServer : public httplib::Server {
public:
    HttpServer();

    bool listen_on(const std::string& host, int& port); // port 0 becomes the one that was free
    void end();                                         // running requests are answered first

private:
    bool process_and_close_socket(socket_t socket) override;
    bool wait_for_request(socket_t socket);

    std::mutex mutex_;
    std::set<socket_t> waiting_;
    bool ending_ = false;
};

} // namespace host
