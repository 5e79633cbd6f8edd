#include "connection.hpp"

#include <netdb.h>
#include <unistd.h>

#include <charconv>
#include <cstring>
#include <optional>

namespace host {

namespace {

using NameOf = int (*)(int, sockaddr*, socklen_t*);

std::pair<std::string, int> read_address(socket_t socket, NameOf name_of)
{
    sockaddr_storage address{};
    socklen_t size = sizeof address;
    auto* generic = reinterpret_cast<sockaddr*>(&address);
    std::array<char, NI_MAXHOST> host{};
    std::array<char, NI_MAXSERV> service{};
    if (name_of(socket, generic, &size) != 0 ||
        ::getnameinfo(generic, size, host.data(), host.size(), service.data(), service.size(),
                      NI_NUMERICHOST | NI_NUMERICSERV) != 0)
        return {};
    return {host.data(), std::atoi(service.data())};
}

// The text after "name:" in the head lines; absent when there is no such line.
std::optional<std::string_view> head_value(std::string_view head, std::string_view name)
{
    for (std::size_t at = 0; (at = head.find("\r\n", at)) != std::string_view::npos;) {
        std::string_view line = head.substr(at += 2);
        if (line.size() <= name.size() || line[name.size()] != ':' ||
            ::strncasecmp(line.data(), name.data(), name.size()) != 0)
            continue;
        line = line.substr(name.size() + 1, line.find("\r\n") - name.size() - 1);
        return line.substr(std::min(line.find_first_not_of(" \t"), line.size()));
    }
    return std::nullopt;
}

} // namespace

Connection::Connection(socket_t socket)
    : socket_(socket)
    , remote_(read_address(socket, ::getpeername))
    , local_(read_address(socket, ::getsockname))
{
}

Connection::~Connection()
{
    ::shutdown(socket_, SHUT_RDWR);
    ::close(socket_);
}

bool Connection::receive()
{
    std::memmove(received_.data(), received_.data() + begin_, end_ - begin_);
    end_ -= begin_;
    begin_ = 0;
    ssize_t count =
        ::recv(socket_, received_.data() + end_, received_.size() - end_, may_wait_ ? 0 : MSG_DONTWAIT);
    if (count > 0)
        end_ += static_cast<std::size_t>(count);
    return count > 0 || (count < 0 && errno == EAGAIN && !may_wait_);
}

bool Connection::is_silent() const
{
    char byte;
    return ::recv(socket_, &byte, 1, MSG_PEEK | MSG_DONTWAIT) <= 0;
}

// Only the plain case, which is nearly every request. The others are answered as well, on a thread
// that may wait for what is missing.
bool Connection::holds_request() const
{
    std::string_view bytes{received_.data() + begin_, end_ - begin_};
    std::size_t head = bytes.find("\r\n\r\n");
    if (head == std::string_view::npos)
        return false;
    std::string_view body = bytes.substr(head + 4);
    bytes = bytes.substr(0, head + 2);
    std::optional<std::string_view> length = head_value(bytes, "Content-Length");
    std::size_t size = 0;
    return length &&
           std::from_chars(length->data(), length->data() + length->size(), size).ec == std::errc{} &&
           size <= body.size() && !head_value(bytes, "Transfer-Encoding") && !head_value(bytes, "Expect");
}

bool Connection::send_reply()
{
    std::size_t sent = 0;
    while (sent < reply_.size()) {
        ssize_t count = ::send(socket_, reply_.data() + sent, reply_.size() - sent,
                               MSG_NOSIGNAL | (may_wait_ ? 0 : MSG_DONTWAIT));
        if (count <= 0)
            break;
        sent += static_cast<std::size_t>(count);
    }
    reply_.erase(0, sent);
    return reply_.empty();
}

ssize_t Connection::read(char* target, std::size_t size)
{
    // The client may wait for a first answer before it sends more.
    if (!has_bytes() && !(may_wait_ && send_reply() && receive()))
        return 0;
    std::size_t count = std::min(size, end_ - begin_);
    std::memcpy(target, received_.data() + begin_, count);
    begin_ += count;
    return static_cast<ssize_t>(count);
}

ssize_t Connection::write(const char* bytes, std::size_t size)
{
    reply_.append(bytes, size);
    return static_cast<ssize_t>(size);
}

void Connection::get_remote_ip_and_port(std::string& ip, int& port) const
{
    std::tie(ip, port) = remote_;
}

void Connection::get_local_ip_and_port(std::string& ip, int& port) const
{
    std::tie(ip, port) = local_;
}

} // namespace host
