#include "web_service.hpp"

namespace host {

namespace {

std::string head_lines(const HttpRequest& request)
{
    std::string lines;
    for (const auto& [name, value] : request.head) {
        lines += name + ":";
        for (char c : value)
            if (c != '\r' && c != '\n')
                lines += c;
        lines += "\n";
    }
    return lines + "REMOTE_ADDR:" + request.client + "\n"; // the last one counts, whatever a client sends
}

// A compressed body could hold a thousand times what was counted.
bool is_plain_document(const HttpRequest& request)
{
    const std::string* encoding = request.find("Content-Encoding");
    return (!encoding || *encoding == "identity") &&
           !request.value("Content-Type").starts_with("multipart/form-data");
}

HttpReply http_reply(Reply reply)
{
    HttpReply result{.body = std::move(reply.document)};
    std::string type = "application/json";
    for (auto& [name, value] : reply.head) {
        if (name == "Content-Type")
            type = value;
        else if (!name.starts_with("Access-Control-"))
            result.head.emplace_back(std::move(name), std::move(value));
    }
    result.head.emplace_back("Content-Type", std::move(type));
    // The type is HTML: any page could show what users wrote as a page of this service, with its scripts.
    result.head.emplace_back("Content-Security-Policy", "default-src 'none'; sandbox");
    return result;
}

HttpReply no_request()
{
    return {Status::not_found,
            {{"Content-Type", "text/plain; charset=utf-8"}},
            "The body holds no request for this application: a JSON or XML document that names it in "
            "request.parameters.application.\n"};
}

} // namespace

WebService::WebService(const Module& module, const Options& options, Door door)
    : module_(module)
    , options_(options)
    , door_(door)
    , room_(options.deadline)
    , server_(door == Door::administration ? options.admin : options.listen, options,
              [this](HttpRequest request) {
                  return door_ == Door::administration ? answer_administrator(request)
                                                       : answer_client(request);
              })
{
}

void WebService::refuse_requests()
{
    room_.close();
    server_.refuse_requests();
}

HttpReply WebService::answer_client(HttpRequest& request) const
{
    HttpReply reply{Status::not_found};
    if (request.path == "/app" && request.method == "POST")
        reply = call_module(request);
    else if (request.path == "/app" && request.method == "OPTIONS")
        reply = answer_question_of_page(request);

    // On every reply, errors included: a page could not read them otherwise.
    reply.head.emplace_back("Vary", "Origin");
    if (std::string origin = request.value("Origin"); options_.origins.contains(origin)) {
        reply.head.emplace_back("Access-Control-Allow-Origin", origin);
        reply.head.emplace_back("Access-Control-Allow-Credentials", "true");
    }
    return reply;
}

HttpReply WebService::answer_administrator(HttpRequest& request) const
{
    if (request.find("Origin"))
        return {Status::forbidden};
    if (request.method != "POST" || (request.path != "/app" && request.path != "/info"))
        return {Status::not_found};
    return call_module(request);
}

HttpReply WebService::answer_question_of_page(const HttpRequest& request) const
{
    if (!options_.origins.contains(request.value("Origin")))
        return {Status::no_content};
    return {Status::no_content,
            {{"Access-Control-Allow-Methods", "POST"},
             {"Access-Control-Allow-Headers", request.value("Access-Control-Request-Headers")},
             {"Access-Control-Max-Age", "86400"}}};
}

HttpReply WebService::call_module(HttpRequest& request) const
{
    if (!is_plain_document(request))
        return {Status::unsupported_type};
    if (request.is_too_large)
        return {Status::too_large};
    const DocumentRoom::Place place{room_, request.body};
    if (!place.is_given())
        return {Status::unavailable};
    const service::Request call{
        .session = door_ == Door::open_to_clients ? "public=1&" : "",
        .head = head_lines(request),
        .body = std::move(request.body),
        .path = options_.root,
        .command = "app",
        .log_name = "varerozur",
    };
    std::optional<Reply> reply = request.path == "/info" ? module_.info(call) : module_.execute(call);
    return reply ? http_reply(std::move(*reply)) : no_request();
}

} // namespace host
