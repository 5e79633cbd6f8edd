#pragma once

#include "document_room.hpp"
#include "http_server.hpp"
#include "module.hpp"
#include "options.hpp"

namespace host {

// The same module behind two addresses. Clients call the public one. The administration address
// also activates companies, which needs no credentials, and shows settings and logs; it refuses
// requests that a web page sends, for any page could send them to a local address.
class WebService {
public:
    enum class Door { open_to_clients, administration };

    // Serves until it is destroyed; throws std::runtime_error when it cannot.
    WebService(const Module& module, const Options& options, Door door);

    int port() const { return server_.port(); }
    void refuse_requests();

private:
    HttpReply answer_client(HttpRequest& request) const;
    HttpReply answer_administrator(HttpRequest& request) const;
    HttpReply answer_question_of_page(const HttpRequest& request) const;
    HttpReply call_module(HttpRequest& request) const;

    const Module& module_;
    const Options& options_;
    Door door_;
    mutable DocumentRoom room_;
    HttpServer server_;
};

} // namespace host
