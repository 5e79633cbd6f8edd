/*
 * Lets a test send chosen bytes over a plain loopback socket and look at what comes back. A
 * request from http_post can go to write whole or in pieces, and the two read methods collect the
 * reply. The client owns its socket until it is destroyed or moved from.
 */
#pragma once

#include <gtest/gtest.h>

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <string>
#include <utility>

namespace host {

inline std::string http_post(const std::string& body)
{
    return "POST /app HTTP/1.1\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

// A connection that a test speaks byte by byte.
class RawClient {
public:
    explicit RawClient(int port)
        : socket_(::socket(AF_INET, SOCK_STREAM, 0))
    {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(port);
        ::inet_pton(AF_INET, "127.0.0.1", &address.sin_addr);
        EXPECT_EQ(::connect(socket_, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    }
    // The moved-from client keeps -1, so its destructor cannot close the connection that now
    // belongs to this one.
    RawClient(RawClient&& other) noexcept
        : socket_(std::exchange(other.socket_, -1))
    {
    }
    ~RawClient() { ::close(socket_); }

    int socket() const { return socket_; }
    void write(const std::string& bytes)
    {
        EXPECT_EQ(::write(socket_, bytes.data(), bytes.size()), static_cast<ssize_t>(bytes.size()));
    }
    // One blocking read of at most 4096 bytes; a closed connection and an error both give an empty
    // string.
    std::string read() // what has arrived
    {
        char bytes[4096];
        return std::string(bytes, std::max<ssize_t>(::read(socket_, bytes, sizeof bytes), 0));
    }
    std::string read_until(const std::string& end) // or until the connection ends
    {
        std::string text;
        // Single bytes, so that whatever follows the end stays in the socket for the next read.
        for (char c; !text.ends_with(end) && ::read(socket_, &c, 1) == 1;)
            text += c;
        return text;
    }

private:
    int socket_;
};

} // namespace host
