#pragma once

#include <string>

namespace service {

// What a host hands over with every call. Host and module share this header and nothing else;
// the order of the fields is part of their agreement.
struct Request {
    std::string session = {};          // key=value pairs, each followed by "&"
    std::string head = {};             // lines of a name, ":" and a value
    std::string body = {};             // a JSON or XML document
    std::string temporary_folder = {}; // only logged
    std::string path = {};             // the root folder: settings, Temporal and logs lie under it
    std::string command = {};          // "app", or the request is not for this module
    std::string log_name = {};         // the folder of logs that information requests read
};

// The eight functions that a module exports. Texts that they hand out belong to the module and
// stay valid until the same thread calls freemem_method.
using moduletype_method_t = int(int kind);
using name_method_t = const char*();
using version_method_t = const char*();
using accept_method_t = bool(const Request* request);
using info_method_t = const char*(const Request* request);
using execute_method_t = bool(char** reply, const Request* request);
using test_method_t = bool(char** reply, const char* session, const char* head, const char* body,
                           const char* temporary_folder, const char* path, const char* command);
using freemem_method_t = void();

} // namespace service
