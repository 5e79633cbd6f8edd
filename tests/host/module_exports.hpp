#pragma once

#include "api_client.hpp"
#include "demo_company.hpp"

#include "service/request.hpp"
#include "variant/json_format.hpp"

#include <dlfcn.h>

namespace host {

// The real module, as a host sees it.
struct Exports {
    void* library = dlopen(VTWS_MODULE, RTLD_NOW | RTLD_LOCAL);

    template <typename Function>
    Function* find(const char* name) const
    {
        return reinterpret_cast<Function*>(dlsym(library, name));
    }
    service::moduletype_method_t* moduletype = find<service::moduletype_method_t>("moduletype_method");
    service::name_method_t* name = find<service::name_method_t>("name_method");
    service::version_method_t* version = find<service::version_method_t>("version_method");
    service::accept_method_t* accept = find<service::accept_method_t>("accept_method");
    service::info_method_t* info = find<service::info_method_t>("info_method");
    service::execute_method_t* execute = find<service::execute_method_t>("execute_method");
    service::test_method_t* test = find<service::test_method_t>("test_method");
    service::freemem_method_t* freemem = find<service::freemem_method_t>("freemem_method");
};

inline const Exports module;

inline service::Request request(const std::string& root, const std::string& command, vti::ibundle parameters)
{
    return {.body = request_body(command, std::move(parameters)), .path = root, .command = "app"};
}

inline service::Request request(const DemoCompany& company, const std::string& command,
                                vti::ibundle parameters)
{
    return request(company.root(), command, std::move(parameters));
}

} // namespace host
