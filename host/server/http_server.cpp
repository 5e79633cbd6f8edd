#include "http_server.hpp"

#include <netdb.h>
#include <poll.h>
#include <unistd.h>

#include <array>
#include <cstring>

namespace host {

namespace {

// Milliseconds to wait for a client's next bytes. Each connection has a thread: who stays silent
// longer must not keep it from others.
constexpr int patience = 5'000;

bool is_ready(socket_t socket, short event, int milliseconds)
{
    pollfd poll{socket, event, 0};
    int result;
    do
        result = ::poll(&poll, 1, milliseconds);
    while (result < 0 && errno == EINTR);
    return result > 0;
}

using NameOf = int (*)(int, sockaddr*, socklen_t*);

void read_address(socket_t socket, NameOf name_of, std::string& ip, int& port)
{
    sockaddr_storage address{};
    socklen_t size = sizeof address;
    auto* generic = reinterpret_cast<sockaddr*>(&address);
    std::array<char, NI_MAXHOST> host{};
    std::array<char, NI_MAXSERV> service{};
    if (name_of(socket, generic, &size) != 0 ||
        ::getnameinfo(generic, size, host.data(), host.size(), service.data(), service.size(),
                      NI_NUMERICHOST | NI_NUMERICSERV) != 0)
        return;
    ip = host.data();
    port = std::atoi(service.data());
}

class Connection : public httplib::Stream {
public:
    explicit Connection(socket_t socket)
        : socket_(socket)
    {
        timeval limit{patience / 1000, 0};
        ::setsockopt(socket_, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit);
        ::setsockopt(socket_, SOL_SOCKET, SO_SNDTIMEO, &limit, sizeof limit);
    }
    ~Connection() override
    {
        ::shutdown(socket_, SHUT_RDWR);
        ::close(socket_);
    }

    bool has_bytes() const { return begin_ < end_; }

    bool is_readable() const override { return has_bytes() || is_ready(socket_, POLLIN, patience); }
    bool is_writable() const override { return is_ready(socket_, POLLOUT, patience); }

    ssize_t read(char* target, std::size_t size) override
    {
        if (!has_bytes()) {
            if (size >= buffer_.size())
                return ::recv(socket_, target, size, 0);
            ssize_t received = ::recv(socket_, buffer_.data(), buffer_.size(), 0);
            if (received <= 0)
                return received;
            begin_ = 0;
            end_ = static_cast<std::size_t>(received);
        }
        std::size_t count = std::min(size, end_ - begin_);
        std::memcpy(target, buffer_.data() + begin_, count);
        begin_ += count;
        return static_cast<ssize_t>(count);
    }

    ssize_t write(const char* bytes, std::size_t size) override
    {
        return ::send(socket_, bytes, size, MSG_NOSIGNAL);
    }

    void get_remote_ip_and_port(std::string& ip, int& port) const override
    {
        read_address(socket_, ::getpeername, ip, port);
    }
    void get_local_ip_and_port(std::string& ip, int& port) const override
    {
        read_address(socket_, ::getsockname, ip, port);
    }
    socket_t socket() const override { return socket_; }

private:
    socket_t socket_;
    std::array<char, 8192> buffer_; // the library reads head lines byte by byte
    std::size_t begin_ = 0;
    std::size_t end_ = 0;
};

} // namespace

// A new start must not wait until the last connections of the one before are forgotten.
HttpServer::HttpServer()
{
    set_socket_options([](socket_t socket) {
        int yes = 1;
        ::setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    });
}

bool HttpServer::listen_on(const std::string& host, int& port)
{
    if (port == 0)
        port = bind_to_any_port(host);
    else if (!bind_to_port(host, port))
        return false;
    // The library lets 5 clients wait for their connection; many come at once.
    return port > 0 && ::listen(svr_sock_, SOMAXCONN) == 0;
}

void HttpServer::end()
{
    std::lock_guard lock{mutex_};
    ending_ = true;
    for (socket_t socket : waiting_)
        ::shutdown(socket, SHUT_RD); // wakes it up
    stop();
}

bool HttpServer::wait_for_request(socket_t socket)
{
    std::unique_lock lock{mutex_};
    if (ending_)
        return false;
    waiting_.insert(socket);
    lock.unlock();
    bool is_there = is_ready(socket, POLLIN, patience);
    lock.lock();
    waiting_.erase(socket);
    return is_there && !ending_;
}

bool HttpServer::process_and_close_socket(socket_t socket)
{
    Connection connection{socket};
    bool closed = false;
    while (!closed && (connection.has_bytes() || wait_for_request(socket)))
        if (!process_request(connection, false, closed, nullptr))
            return false;
    return true;
}

} // namespace host
