#pragma once

#include "connections.hpp"
#include "options.hpp"

#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

struct MHD_Daemon;

namespace host {

using HeadLines = std::vector<std::pair<std::string, std::string>>;

enum class Status {
    ok = 200,
    no_content = 204,
    bad_request = 400,
    forbidden = 403,
    not_found = 404,
    too_large = 413,
    unsupported_type = 415,
    unavailable = 503,
};

struct HttpRequest {
    std::string_view method;
    std::string_view path;
    std::string client; // its address
    HeadLines head;
    std::string body;
    bool is_too_large = false; // then without its body

    const std::string* find(const char* name) const; // in the head, in any letter case
    std::string value(const char* name) const;       // empty when there is none
};

struct HttpReply {
    Status status = Status::ok;
    HeadLines head = {};
    std::string body = {};
};

// Serves one address from its construction on. Each connection has a thread of its own, so a
// request that waits holds up nobody. Every body is read to its end before anything is answered:
// what stayed unread could be taken for the next request.
class HttpServer {
public:
    using Answer = std::function<HttpReply(HttpRequest)>;

    HttpServer(const Address& address, const Options& options, Answer answer); // throws std::runtime_error
    ~HttpServer(); // requests that have arrived whole are answered first

    int port() const { return port_; }
    void refuse_requests() { connections_.refuse_requests(); }

private:
    struct Callbacks;

    std::size_t max_body_;
    Answer answer_;
    Connections connections_;
    int port_ = 0;
    MHD_Daemon* daemon_ = nullptr;
};

} // namespace host
