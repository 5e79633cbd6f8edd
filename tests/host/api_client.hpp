#pragma once

#include "running_host.hpp"

#include "core/text/base64.hpp"
#include "service/cryptography.hpp"
#include "variant/json_format.hpp"

namespace host {

// The parameters that show a company's key, plain and encrypted.
using Keys = vti::ibundle;

inline Keys keys_of(const std::string& key, const std::string& public_key)
{
    return {{"apiKey", key}, {"rsa_apikey", core::base64_encode(service::encrypt_rsa(public_key, key))}};
}

inline std::string request_body(const std::string& command, vti::ibundle parameters)
{
    parameters.merge({{"application", "VAREROZUR"}, {"version", 10}, {"command", command}});
    return vti::JsonFormat{}.write({{"request", vti::ibundle{{"parameters", std::move(parameters)}}}});
}

inline vti::ivarray zeros(int count)
{
    vti::ivarray values;
    values.resize(count, vti::avariant{0});
    return values;
}

struct ApiReply {
    int code = -1;
    std::string text;
    vti::ibundle data;
};

// A client of the web API, with a connection of its own.
class ApiClient {
public:
    explicit ApiClient(int port, Keys keys = {})
        : http_("127.0.0.1", port)
        , keys_(std::move(keys))
    {
        http_.set_keep_alive(true);
        http_.set_tcp_nodelay(true);
        http_.set_read_timeout(120);
    }

    ApiReply call(const std::string& command, vti::ibundle parameters = {})
    {
        parameters.merge(keys_);
        auto result = http_.Post("/app", request_body(command, std::move(parameters)), "application/json");
        vti::ibundle document;
        if (!result || vti::JsonFormat{}.read(result->body, document) != 0)
            return {};
        vti::ibundle& reply = document.child_bundle("Response");
        return {reply.get_long("code", -1), reply.get_string("text"), reply.child_bundle("data")};
    }

private:
    httplib::Client http_;
    Keys keys_;
};

inline Keys activate(const RunningHost& host, const std::string& key = "key", vti::ibundle parameters = {})
{
    parameters.merge({{"NumeroEmpresa", 1}, {"apikey", key}, {"uuid", "u"}});
    ApiReply reply = ApiClient{host.administration_port()}.call("Activacion", parameters);
    if (reply.code != 0)
        throw std::runtime_error(reply.text);
    return keys_of(key, reply.data.get_string("public_key"));
}

} // namespace host
