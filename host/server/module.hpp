#pragma once

#include "service/request.hpp"

#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace host {

// A module's reply, taken out of its envelope.
struct Reply {
    std::vector<std::pair<std::string, std::string>> head;
    std::string document;
};

// The module, loaded once for the life of the program and known by its exports alone.
class Module {
public:
    explicit Module(const std::string& file); // throws std::runtime_error when it cannot serve

    // Nothing when the request is not for this module.
    std::optional<Reply> execute(const service::Request& request) const;
    Reply info(const service::Request& request) const;

private:
    template <typename Function>
    Function* find(const char* name) const;

    void* library_;
    service::execute_method_t* execute_method_;
    service::info_method_t* info_method_;
    service::freemem_method_t* freemem_method_;
};

} // namespace host
