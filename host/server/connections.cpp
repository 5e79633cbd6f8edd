#include "connections.hpp"

#include <sys/socket.h>

#include <algorithm>
#include <optional>
#include <utility>

namespace host {

namespace {

// Time is counted in looks, not by the clock: while the host stands still, no client is late.
constexpr std::chrono::milliseconds between_looks{250};
constexpr std::chrono::seconds longest_idle{5};
constexpr std::size_t large_body = 64 << 10; // smaller ones cost little, and may come on slow lines

} // namespace

class Connections::Connection {
public:
    using Clock = std::chrono::steady_clock;

    Connection(int socket, std::atomic<std::size_t>& bytes_of_all)
        : socket_(socket)
        , bytes_of_all_(bytes_of_all)
    {
    }

    int socket() const { return socket_; }

    bool enter(Stage stage)
    {
        std::lock_guard lock{mutex_};
        if (stage_ == Stage::left)
            return false;
        stage_ = stage;
        since_ = Clock::now();
        looks_ = 0;
        if (stage != Stage::answering)
            set_bytes(0);
        return true;
    }

    bool hold(std::size_t bytes)
    {
        std::lock_guard lock{mutex_};
        if (stage_ == Stage::left)
            return false;
        set_bytes(bytes);
        return true;
    }

    bool is_served() const
    {
        std::lock_guard lock{mutex_};
        return stage_ == Stage::answering || stage_ == Stage::sending;
    }

    std::optional<Clock::time_point> awaited_since(std::size_t least_bytes) const
    {
        std::lock_guard lock{mutex_};
        return is_awaited() && bytes_ >= least_bytes ? std::optional{since_} : std::nullopt;
    }

    void leave_if_awaited()
    {
        std::lock_guard lock{mutex_};
        if (is_awaited())
            leave();
    }

    void leave_if_late(std::chrono::seconds deadline)
    {
        std::lock_guard lock{mutex_};
        if (stage_ == Stage::answering || stage_ == Stage::left)
            return;
        if (++looks_ * between_looks > (stage_ == Stage::idle ? std::min(longest_idle, deadline) : deadline))
            leave();
    }

private:
    bool is_awaited() const { return stage_ == Stage::idle || stage_ == Stage::arriving; }

    void leave()
    {
        stage_ = Stage::left;
        set_bytes(0);
        ::shutdown(socket_, SHUT_RDWR);
    }

    void set_bytes(std::size_t bytes) { bytes_of_all_ += bytes - std::exchange(bytes_, bytes); }

    int socket_;
    mutable std::mutex mutex_;
    Stage stage_ = Stage::idle;
    Clock::time_point since_ = Clock::now();
    int looks_ = 0; // of the watch, since then
    std::size_t bytes_ = 0;
    std::atomic<std::size_t>& bytes_of_all_;
};

Connections::Connections(std::size_t most_awaited, std::size_t most_bytes, std::chrono::seconds deadline)
    : most_awaited_(most_awaited)
    , most_bytes_(most_bytes)
    , deadline_(deadline)
    , watch_([this](std::stop_token stop) { watch(stop); })
{
}

Connections::~Connections() = default;

Connections::Connection& Connections::add(int socket)
{
    std::lock_guard lock{mutex_};
    Connection& connection = *(connections_[socket] = std::make_unique<Connection>(socket, bytes_));
    if (connections_.size() > most_awaited_)
        leave_longest_awaited(0, most_awaited_);
    if (ending_)
        connection.leave_if_awaited();
    return connection;
}

void Connections::remove(const Connection& connection)
{
    std::lock_guard lock{mutex_};
    connections_.erase(connection.socket());
    if (ending_)
        changed_.notify_all();
}

bool Connections::enter(Connection& connection, Stage stage)
{
    bool has_entered = connection.enter(stage);
    if (ending_) {
        std::lock_guard lock{mutex_};
        connection.leave_if_awaited();
        changed_.notify_all();
    }
    return has_entered;
}

bool Connections::hold(Connection& connection, std::size_t bytes)
{
    if (!connection.hold(bytes))
        return false;
    if (bytes_ > most_bytes_) {
        std::lock_guard lock{mutex_};
        while (bytes_ > most_bytes_ && leave_longest_awaited(large_body, 0)) {
        }
    }
    return true;
}

void Connections::refuse_requests()
{
    std::lock_guard lock{mutex_};
    ending_ = true;
    for (auto& [socket, connection] : connections_)
        connection->leave_if_awaited();
}

void Connections::wait_for_replies()
{
    std::unique_lock lock{mutex_};
    changed_.wait(lock, [this] {
        return std::ranges::none_of(connections_,
                                    [](const auto& entry) { return entry.second->is_served(); });
    });
}

bool Connections::leave_longest_awaited(std::size_t least_bytes, std::size_t most_awaited)
{
    std::size_t awaited = 0;
    Connection* longest = nullptr;
    Connection::Clock::time_point earliest;
    for (auto& [socket, connection] : connections_)
        if (auto since = connection->awaited_since(least_bytes);
            since && (++awaited == 1 || *since < earliest)) {
            longest = connection.get();
            earliest = *since;
        }
    if (awaited <= most_awaited)
        return false;
    longest->leave_if_awaited();
    return true;
}

void Connections::watch(std::stop_token stop)
{
    std::unique_lock lock{mutex_};
    while (!changed_.wait_for(lock, stop, between_looks, [&] { return stop.stop_requested(); }))
        for (auto& [socket, connection] : connections_)
            connection->leave_if_late(deadline_);
}

} // namespace host
