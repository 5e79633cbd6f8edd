#include "http_server.hpp"

#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <unistd.h>

namespace host {

namespace {

using Clock = std::chrono::steady_clock;

// New connections are only noted down, which is faster than handing them to another thread.
struct AtOnce : httplib::TaskQueue {
    void enqueue(std::function<void()> task) override { task(); }
    void shutdown() override {}
};

// Twice as many as may call the module at once: the others read and write meanwhile.
const std::size_t answering_threads = std::max(32u, 4 * std::thread::hardware_concurrency());

} // namespace

HttpServer::HttpServer(std::size_t most_slow_clients)
    : slow_clients_(most_slow_clients)
    , events_(::epoll_create1(EPOLL_CLOEXEC))
    , end_(::eventfd(0, EFD_CLOEXEC))
{
    epoll_event event{EPOLLIN, {.fd = end_}};
    if (::epoll_ctl(events_, EPOLL_CTL_ADD, end_, &event) != 0)
        throw std::system_error(errno, std::generic_category());
    // A new start must not wait until the last connections of the one before are forgotten.
    set_socket_options([](socket_t socket) {
        int yes = 1;
        ::setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    });
    set_read_timeout(patience);
    set_write_timeout(patience);
    new_task_queue = [] { return new AtOnce; };
}

HttpServer::~HttpServer()
{
    ::close(end_);
    ::close(events_);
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

void HttpServer::serve()
{
    std::vector<std::thread> threads;
    for (std::size_t i = 0; i < answering_threads; ++i)
        threads.emplace_back([this] { answer_requests(); });
    listen_after_bind();
    end();
    for (std::thread& thread : threads)
        thread.join();
    slow_clients_.shutdown();
}

void HttpServer::end()
{
    if (!is_running()) // the library does not stop what has yet to begin
        ::shutdown(svr_sock_, SHUT_RDWR);
    stop();
    std::lock_guard lock{mutex_};
    ending_ = true;
    waiting_.clear();
    ::eventfd_write(end_, 1);
}

bool HttpServer::process_and_close_socket(socket_t socket)
{
    wait_for_request(std::make_shared<Connection>(socket));
    return true;
}

void HttpServer::wait_for_request(ConnectionPointer connection)
{
    socket_t socket = connection->socket();
    epoll_event event{EPOLLIN | EPOLLONESHOT, {.fd = socket}};
    std::lock_guard lock{mutex_};
    if (ending_)
        return;
    waiting_[socket] = {std::move(connection), Clock::now() + patience};
    if (::epoll_ctl(events_, EPOLL_CTL_MOD, socket, &event) != 0 &&
        ::epoll_ctl(events_, EPOLL_CTL_ADD, socket, &event) != 0)
        waiting_.erase(socket);
}

void HttpServer::answer_requests()
{
    for (;;) {
        epoll_event event;
        int count = ::epoll_wait(events_, &event, 1, std::chrono::milliseconds{patience}.count());
        if (count == 1 && event.data.fd == end_)
            return;
        leave_silent_clients();
        if (count == 1)
            if (ConnectionPointer connection = take(event.data.fd); connection && connection->receive())
                answer(std::move(connection));
    }
}

HttpServer::ConnectionPointer HttpServer::take(socket_t socket)
{
    std::lock_guard lock{mutex_};
    auto node = waiting_.extract(socket);
    return node ? std::move(node.mapped().connection) : nullptr;
}

void HttpServer::leave_silent_clients()
{
    std::lock_guard lock{mutex_};
    Clock::time_point now = Clock::now();
    if (now < next_look_)
        return;
    next_look_ = now + std::chrono::seconds{1};
    // A request may have waited that long for a free thread.
    std::erase_if(waiting_, [now](const auto& waiting) {
        return waiting.second.until < now && waiting.second.connection->is_silent();
    });
}

void HttpServer::answer(ConnectionPointer connection)
{
    bool stays = true, taken = true;
    while (stays && taken && connection->holds_request()) {
        stays = answer_one(*connection);
        taken = connection->send_reply();
    }
    if (!taken || (stays && connection->has_bytes()))
        slow_clients_.enqueue([this, connection, stays] { answer_slowly(connection, stays); });
    else if (stays)
        wait_for_request(std::move(connection));
}

// What is left of the reply, then what has begun to arrive.
void HttpServer::answer_slowly(const ConnectionPointer& connection, bool stays)
{
    connection->may_wait(true);
    bool taken = connection->send_reply();
    while (stays && taken && connection->has_bytes()) {
        stays = answer_one(*connection);
        taken = connection->send_reply();
    }
    connection->may_wait(false);
    if (stays && taken)
        wait_for_request(connection);
}

bool HttpServer::answer_one(Connection& connection)
{
    bool closes = false;
    return process_request(connection, false, closes, nullptr) && !closes;
}

} // namespace host
