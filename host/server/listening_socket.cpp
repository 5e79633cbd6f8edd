#include "listening_socket.hpp"

#include <netdb.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <memory>
#include <stdexcept>

namespace host {

namespace {

[[noreturn]] void refuse(const Address& address, const std::string& why)
{
    throw std::runtime_error("cannot listen on " + address.host + ":" + std::to_string(address.port) + ": " +
                             why);
}

std::string reason(int error)
{
    return error == EADDRINUSE      ? "another program listens there"
           : error == EADDRNOTAVAIL ? "this machine has no such address"
                                    : std::strerror(error);
}

int port_of(int socket)
{
    sockaddr_in6 address{}; // both families keep the port in the same place
    socklen_t size = sizeof address;
    ::getsockname(socket, reinterpret_cast<sockaddr*>(&address), &size);
    return ntohs(address.sin6_port);
}

} // namespace

ListeningSocket listen_on(const Address& address)
{
    addrinfo wanted{};
    wanted.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    if (int error = ::getaddrinfo(address.host.empty() ? nullptr : address.host.c_str(),
                                  std::to_string(address.port).c_str(), &wanted, &found))
        refuse(address, ::gai_strerror(error));
    std::unique_ptr<addrinfo, void (*)(addrinfo*)> candidates{found, ::freeaddrinfo};

    int error = 0;
    for (; found; found = found->ai_next) {
        int socket = ::socket(found->ai_family, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
        // A new start must not wait until the last connections of the one before are forgotten.
        int yes = 1;
        ::setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        if (::bind(socket, found->ai_addr, found->ai_addrlen) == 0 && ::listen(socket, SOMAXCONN) == 0)
            return {socket, port_of(socket)};
        error = errno;
        ::close(socket);
    }
    refuse(address, reason(error));
}

} // namespace host
