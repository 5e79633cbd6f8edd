#pragma once

#include <httplib.h>

#include <array>
#include <chrono>

namespace host {

// A client that stays silent longer than this is left.
constexpr std::chrono::seconds patience{5};

// A client's connection. It waits for the client only where it is allowed to: on a thread that
// nobody else needs.
class Connection : public httplib::Stream {
public:
    explicit Connection(socket_t socket);
    ~Connection() override;
    void may_wait(bool yes) { may_wait_ = yes; }

    bool receive();         // what has arrived; false when the client has left
    bool is_silent() const; // nothing has arrived that could be received
    bool has_bytes() const { return begin_ < end_; }
    bool holds_request() const; // a whole one, which can be answered without waiting
    bool send_reply();          // false when the client does not take all of it

    bool is_readable() const override { return has_bytes() || may_wait_; }
    bool is_writable() const override { return true; }
    ssize_t read(char* target, std::size_t size) override;
    ssize_t write(const char* bytes, std::size_t size) override;
    void get_remote_ip_and_port(std::string& ip, int& port) const override;
    void get_local_ip_and_port(std::string& ip, int& port) const override;
    socket_t socket() const override { return socket_; }

private:
    socket_t socket_;
    std::pair<std::string, int> remote_, local_; // each request asks for them
    bool may_wait_ = false;
    std::array<char, 16384> received_;
    std::size_t begin_ = 0;
    std::size_t end_ = 0;
    std::string reply_; // leaves at once, not line by line
};

} // namespace host
