#include "module.hpp"

#include <dlfcn.h>

#include <stdexcept>
#include <string_view>

namespace host {

namespace {

std::string_view section(std::string_view envelope, std::string_view open, std::string_view close)
{
    std::size_t start = envelope.find(open);
    if (start == std::string_view::npos)
        return {};
    start += open.size();
    std::size_t end = envelope.find(close, start);
    return end == std::string_view::npos ? std::string_view{} : envelope.substr(start, end - start);
}

// The document may hold any text, also one that looks like a tag: it ends at the last "</body>".
Reply open_envelope(std::string_view envelope)
{
    Reply reply;
    std::string_view lines = section(envelope, "<head>", "</head>");
    while (!lines.empty()) {
        std::size_t end = std::min(lines.find("\r\n"), lines.size());
        std::string_view line = lines.substr(0, end);
        lines.remove_prefix(std::min(end + 2, lines.size()));
        if (std::size_t colon = line.find(':'); colon != std::string_view::npos)
            reply.head.emplace_back(line.substr(0, colon), line.substr(colon + 1));
    }
    std::size_t start = envelope.find("<body>", envelope.find("</head>"));
    std::size_t end = envelope.rfind("</body>");
    if (start != std::string_view::npos && end != std::string_view::npos && end >= start + 6)
        reply.document = envelope.substr(start + 6, end - start - 6);
    return reply;
}

} // namespace

Module::Module(const std::string& file)
    : library_(dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL))
{
    if (!library_)
        throw std::runtime_error(dlerror());
    if (find<service::moduletype_method_t>("moduletype_method")(2) != 1)
        throw std::runtime_error(file + " is not a module for this host");
    execute_method_ = find<service::execute_method_t>("execute_method");
    info_method_ = find<service::info_method_t>("info_method");
    freemem_method_ = find<service::freemem_method_t>("freemem_method");
}

template <typename Function>
Function* Module::find(const char* name) const
{
    void* function = dlsym(library_, name);
    if (!function)
        throw std::runtime_error(std::string{"the module lacks "} + name);
    return reinterpret_cast<Function*>(function);
}

std::optional<Reply> Module::execute(const service::Request& request) const
{
    char* text = nullptr;
    std::optional<Reply> reply;
    if (execute_method_(&text, &request) && text)
        reply = open_envelope(text);
    freemem_method_();
    return reply;
}

Reply Module::info(const service::Request& request) const
{
    Reply reply = open_envelope(info_method_(&request));
    freemem_method_();
    return reply;
}

} // namespace host
