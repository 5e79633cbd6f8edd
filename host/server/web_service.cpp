#include "web_service.hpp"

#include <semaphore>

namespace host {

namespace {

// More requests at once than this make each other slower: they share the processors, and the
// module keeps as many connections ready. The others wait for their turn.
class Turn {
public:
    Turn() { turns().acquire(); }
    ~Turn() { turns().release(); }
    Turn(const Turn&) = delete;
    Turn& operator=(const Turn&) = delete;

private:
    static std::counting_semaphore<>& turns()
    {
        static std::counting_semaphore<> free{std::max(16u, 2 * std::thread::hardware_concurrency())};
        return free;
    }
};

std::string head_lines(const httplib::Headers& headers)
{
    std::string lines;
    for (const auto& [name, value] : headers) {
        lines += name + ":";
        for (char c : value)
            if (c != '\r' && c != '\n')
                lines += c;
        lines += "\n";
    }
    return lines;
}

} // namespace

WebService::WebService(const Module& module, const Options& options, Door door)
    : module_(module)
    , options_(options)
    , door_(door)
    , server_(options.connections)
{
    server_.set_payload_max_length(options.max_body);
    server_.set_tcp_nodelay(true);

    using namespace httplib;
    server_.Post("/app", [this](const Request& request, Response& response, const ContentReader& read) {
        answer(request, response, read, &WebService::execute);
    });
    if (door == Door::administration) {
        server_.Post("/info", [this](const Request& request, Response& response, const ContentReader& read) {
            answer(request, response, read, &WebService::info);
        });
        server_.set_pre_routing_handler([](const Request& request, Response& response) {
            if (!request.has_header("Origin"))
                return Server::HandlerResponse::Unhandled;
            response.status = 403;
            return Server::HandlerResponse::Handled;
        });
        return;
    }
    server_.Options("/app", [this](const Request& request, Response& response) {
        response.status = 204;
        if (!options_.origins.count(request.get_header_value("Origin")))
            return;
        response.set_header("Access-Control-Allow-Methods", "POST");
        response.set_header("Access-Control-Allow-Headers",
                            request.get_header_value("Access-Control-Request-Headers"));
        response.set_header("Access-Control-Max-Age", "86400");
    });
    server_.set_post_routing_handler(
        [this](const Request& request, Response& response) { allow_origin(request, response); });
}

// On every reply, errors included: a page could not read them otherwise.
void WebService::allow_origin(const httplib::Request& request, httplib::Response& response) const
{
    std::string origin = request.get_header_value("Origin");
    response.set_header("Vary", "Origin");
    if (!options_.origins.count(origin))
        return;
    response.set_header("Access-Control-Allow-Origin", origin);
    response.set_header("Access-Control-Allow-Credentials", "true");
}

void WebService::answer(const httplib::Request& request, httplib::Response& response,
                        const httplib::ContentReader& read, Method method) const
{
    // What stays unread would be taken for the next request.
    if (request.is_multipart_form_data()) {
        response.status = 415;
        response.set_header("Connection", "close");
        return;
    }
    service::Request call;
    bool complete = read([&call](const char* bytes, std::size_t count) {
        call.body.append(bytes, count);
        return true;
    });
    if (!complete) { // the reader has set the status
        response.set_header("Connection", "close");
        return;
    }
    call.session = door_ == Door::open_to_clients ? "public=1&" : "";
    call.head = head_lines(request.headers);
    call.path = options_.root;
    call.command = "app";
    call.log_name = "varerozur";

    std::optional<Reply> reply = [&] {
        Turn turn;
        return (this->*method)(call);
    }();
    if (!reply) {
        response.status = 404;
        return;
    }
    std::string type = "application/json";
    for (const auto& [name, value] : reply->head) {
        if (name == "Content-Type")
            type = value;
        else if (!name.starts_with("Access-Control-"))
            response.set_header(name, value);
    }
    response.status = 200;
    response.set_content(std::move(reply->document), type);
}

int WebService::bind()
{
    const Address& address = door_ == Door::administration ? options_.admin : options_.listen;
    int port = address.port;
    return server_.listen_on(address.host, port) ? port : -1;
}

} // namespace host
