#pragma once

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

    WebService(const Module& module, const Options& options, Door door);

    int bind();                       // the port, which the system chooses for port 0; -1 when it is taken
    void serve() { server_.serve(); } // until the end
    void end() { server_.end(); }     // running requests are answered first

private:
    using Method = std::optional<Reply> (WebService::*)(const service::Request&) const;

    void answer(const httplib::Request& request, httplib::Response& response,
                const httplib::ContentReader& read, Method method) const;
    void allow_origin(const httplib::Request& request, httplib::Response& response) const;
    std::optional<Reply> execute(const service::Request& request) const { return module_.execute(request); }
    std::optional<Reply> info(const service::Request& request) const { return module_.info(request); }

    const Module& module_;
    const Options& options_;
    Door door_;
    HttpServer server_;
};

} // namespace host
