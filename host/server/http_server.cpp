#include "http_server.hpp"

#include "listening_socket.hpp"

#include <arpa/inet.h>
#include <microhttpd.h>
#include <strings.h>

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <stdexcept>

namespace host {

namespace {

using Stage = Connections::Stage;

constexpr std::size_t largest_head = 32 << 10;
// Beside the clients that are awaited there are those that are being answered.
constexpr unsigned most_served = 4096;
constexpr std::size_t most_bytes = 256 << 20; // of all bodies together

// The request that is arriving on this thread's connection.
thread_local std::optional<HttpRequest> arriving;

int socket_of(MHD_Connection* connection)
{
    return MHD_get_connection_info(connection, MHD_CONNECTION_INFO_CONNECTION_FD)->connect_fd;
}

Connections::Connection& watched(MHD_Connection* connection)
{
    return *static_cast<Connections::Connection*>(
        MHD_get_connection_info(connection, MHD_CONNECTION_INFO_SOCKET_CONTEXT)->socket_context);
}

std::string client_of(MHD_Connection* connection)
{
    const sockaddr* address =
        MHD_get_connection_info(connection, MHD_CONNECTION_INFO_CLIENT_ADDRESS)->client_addr;
    const void* number = &reinterpret_cast<const sockaddr_in*>(address)->sin_addr;
    if (address->sa_family == AF_INET6)
        number = &reinterpret_cast<const sockaddr_in6*>(address)->sin6_addr;
    char text[INET6_ADDRSTRLEN] = {};
    ::inet_ntop(address->sa_family, number, text, sizeof text);
    return text;
}

HeadLines head_of(MHD_Connection* connection)
{
    HeadLines head;
    auto add = [](void* lines, MHD_ValueKind, const char* name, const char* value) {
        static_cast<HeadLines*>(lines)->emplace_back(name, value ? value : "");
        return MHD_YES;
    };
    MHD_get_connection_values(connection, MHD_HEADER_KIND, add, &head);
    return head;
}

// Where a proxy in front might see the body end elsewhere, its rest would pass for a request.
bool has_one_end(const HeadLines& head)
{
    int lengths = 0;
    for (const auto& [name, value] : head) {
        if (name.find_first_of(" \t") != std::string::npos)
            return false;
        lengths += ::strcasecmp(name.c_str(), "Content-Length") == 0;
        if (::strcasecmp(name.c_str(), "Transfer-Encoding") != 0)
            continue;
        if (::strcasecmp(value.c_str(), "chunked") != 0)
            return false;
        ++lengths;
    }
    return lengths <= 1;
}

MHD_Result send(MHD_Connection* connection, HttpReply& reply)
{
    MHD_Response* response =
        MHD_create_response_from_buffer(reply.body.size(), reply.body.data(), MHD_RESPMEM_MUST_COPY);
    if (!response)
        return MHD_NO;
    for (const auto& [name, value] : reply.head)
        MHD_add_response_header(response, name.c_str(), value.c_str());
    MHD_Result result = MHD_queue_response(connection, static_cast<unsigned>(reply.status), response);
    MHD_destroy_response(response);
    return result;
}

} // namespace

const std::string* HttpRequest::find(const char* name) const
{
    for (const auto& [known, text] : head)
        if (::strcasecmp(known.c_str(), name) == 0)
            return &text;
    return nullptr;
}

std::string HttpRequest::value(const char* name) const
{
    const std::string* text = find(name);
    return text ? *text : "";
}

// What the library calls, in the order of a connection's life.
struct HttpServer::Callbacks {
    static HttpServer& server_of(void* server) { return *static_cast<HttpServer*>(server); }

    static void opened_or_closed(void* server, MHD_Connection* connection, void** context,
                                 MHD_ConnectionNotificationCode event)
    {
        if (event == MHD_CONNECTION_NOTIFY_STARTED)
            *context = &server_of(server).connections_.add(socket_of(connection));
        else
            server_of(server).connections_.remove(watched(connection));
    }

    static void* first_line_arrived(void* server, const char*, MHD_Connection* connection)
    {
        server_of(server).connections_.enter(watched(connection), Stage::arriving);
        arriving.reset();
        return nullptr;
    }

    // With the head, with each piece of the body, and once more when all is there.
    static MHD_Result more_arrived(void* context, MHD_Connection* connection, const char* path,
                                   const char* method, const char*, const char* bytes, std::size_t* count,
                                   void**)
    try {
        HttpServer& server = server_of(context);
        if (!arriving) {
            arriving = HttpRequest{method, path, client_of(connection), head_of(connection), ""};
            if (!has_one_end(arriving->head)) {
                HttpReply refusal{Status::bad_request, {{"Connection", "close"}}};
                return send(connection, refusal);
            }
            const std::size_t length = std::strtoull(arriving->value("Content-Length").c_str(), nullptr, 10);
            arriving->is_too_large = length > server.max_body_;
            if (!arriving->is_too_large)
                arriving->body.reserve(length); // it would take twice as much while it grows
            // Who asks first need not send it; the library then closes the connection.
            return arriving->is_too_large && arriving->find("Expect") ? answer(server, connection) : MHD_YES;
        }
        if (*count == 0)
            return answer(server, connection);
        const std::size_t size = arriving->body.size() + *count;
        arriving->is_too_large = arriving->is_too_large || size > server.max_body_;
        if (!server.connections_.hold(watched(connection), arriving->is_too_large ? 0 : size))
            return MHD_NO;
        if (arriving->is_too_large)
            std::string{}.swap(arriving->body);
        else
            arriving->body.append(bytes, *count);
        *count = 0;
        return MHD_YES;
    } catch (const std::exception&) {
        return MHD_NO;
    }

    static MHD_Result answer(HttpServer& server, MHD_Connection* connection)
    {
        if (!server.connections_.enter(watched(connection), Stage::answering))
            return MHD_NO;
        HttpReply reply = server.answer_(std::move(*arriving));
        server.connections_.enter(watched(connection), Stage::sending);
        return send(connection, reply);
    }

    static void finished(void* server, MHD_Connection* connection, void**, MHD_RequestTerminationCode)
    {
        server_of(server).connections_.enter(watched(connection), Stage::idle);
    }
};

HttpServer::HttpServer(const Address& address, const Options& options, Answer answer)
    : max_body_(options.max_body)
    , answer_(std::move(answer))
    , connections_(options.connections, std::max(most_bytes, 4 * options.max_body), options.deadline)
{
    ListeningSocket socket = listen_on(address);
    port_ = socket.port;
    // clang-format off
    daemon_ = MHD_start_daemon(
        MHD_USE_THREAD_PER_CONNECTION | MHD_USE_POLL_INTERNAL_THREAD | MHD_USE_ITC, 0, nullptr, nullptr,
        Callbacks::more_arrived, this,
        MHD_OPTION_LISTEN_SOCKET, socket.descriptor,
        MHD_OPTION_CONNECTION_LIMIT, static_cast<unsigned>(options.connections) + most_served,
        MHD_OPTION_CONNECTION_MEMORY_LIMIT, largest_head,
        MHD_OPTION_NOTIFY_CONNECTION, Callbacks::opened_or_closed, this,
        MHD_OPTION_URI_LOG_CALLBACK, Callbacks::first_line_arrived, this,
        MHD_OPTION_NOTIFY_COMPLETED, Callbacks::finished, this,
        MHD_OPTION_END);
    // clang-format on
    if (!daemon_)
        throw std::runtime_error("cannot serve on port " + std::to_string(port_));
}

HttpServer::~HttpServer()
{
    connections_.refuse_requests();
    connections_.wait_for_replies();
    MHD_stop_daemon(daemon_);
}

} // namespace host
