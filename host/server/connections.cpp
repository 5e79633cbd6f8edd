#include "connections.hpp"

#include <sys/socket.h>

#include <algorithm>

namespace host {

namespace {

// Time is counted in looks, not by the clock: while the host stands still, no client is late.
constexpr std::chrono::milliseconds between_looks{250};
constexpr std::chrono::seconds longest_idle{5};

} // namespace

Connections::Connections(std::size_t most_awaited, std::chrono::seconds deadline)
    : most_awaited_(most_awaited)
    , deadline_(deadline)
    , watch_([this](std::stop_token stop) { watch(stop); })
{
}

void Connections::add(int socket)
{
    std::lock_guard lock{mutex_};
    if (connections_.size() >= most_awaited_)
        make_room();
    Connection& connection = connections_[socket] = {.place = ++places_};
    if (ending_)
        leave(socket, connection);
}

void Connections::remove(int socket)
{
    std::lock_guard lock{mutex_};
    connections_.erase(socket);
    if (ending_)
        changed_.notify_all();
}

bool Connections::enter(int socket, Stage stage)
{
    std::lock_guard lock{mutex_};
    Connection& connection = connections_.at(socket);
    if (connection.stage == Stage::left)
        return false;
    connection = {.stage = stage, .place = ++places_};
    if (ending_ && connection.is_awaited()) {
        leave(socket, connection);
        changed_.notify_all();
    }
    return connection.stage != Stage::left;
}

void Connections::refuse_requests()
{
    std::lock_guard lock{mutex_};
    ending_ = true;
    for (auto& [socket, connection] : connections_)
        if (connection.is_awaited())
            leave(socket, connection);
}

void Connections::wait_for_replies()
{
    std::unique_lock lock{mutex_};
    changed_.wait(lock, [this] {
        return std::ranges::none_of(connections_, [](const auto& entry) { return entry.second.is_served(); });
    });
}

void Connections::leave(int socket, Connection& connection)
{
    connection.stage = Stage::left;
    ::shutdown(socket, SHUT_RDWR);
}

void Connections::make_room()
{
    std::size_t awaited = 0;
    auto longest = connections_.end();
    for (auto entry = connections_.begin(); entry != connections_.end(); ++entry)
        if (entry->second.is_awaited() && (++awaited == 1 || entry->second.place < longest->second.place))
            longest = entry;
    if (awaited > 0 && awaited >= most_awaited_)
        leave(longest->first, longest->second);
}

bool Connections::is_late(const Connection& connection) const
{
    if (connection.stage == Stage::answering || connection.stage == Stage::left)
        return false;
    return connection.looks * between_looks >
           (connection.stage == Stage::idle ? std::min(longest_idle, deadline_) : deadline_);
}

void Connections::watch(std::stop_token stop)
{
    std::unique_lock lock{mutex_};
    while (!changed_.wait_for(lock, stop, between_looks, [&] { return stop.stop_requested(); }))
        for (auto& [socket, connection] : connections_) {
            ++connection.looks;
            if (is_late(connection))
                leave(socket, connection);
        }
}

} // namespace host
