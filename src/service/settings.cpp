#include "service/settings.hpp"

#include "platform/file.hpp"
#include "service/errors.hpp"
#include "variant/key_value_format.hpp"
#include "variant/logger.hpp"

#include <charconv>

namespace service {

namespace {

constexpr std::string_view shared_file = "vtws-settings.ini";

bool read_file(const std::string& path, vti::ibundle& settings)
{
    std::optional<std::string> text = platform::read_file(path);
    if (!text)
        return false;
    vti::ibundle content;
    vti::IniFormat{}.read(*text, content);
    settings.merge(content);
    return true;
}

int company_number(std::string_view text)
{
    if (text.empty())
        return 1;
    int number = 0;
    if (std::from_chars(text.data(), text.data() + text.size(), number).ec != std::errc{})
        throw dll_exception();
    return number;
}

std::string connection_value(const vti::ibundle& settings, const vti::ibundle& parameters,
                             std::string_view variable)
{
    std::string name{variable};
    std::string own = settings.get_string(parameters.get_string("clientUUID") + "-" + name);
    if (!own.empty())
        return own;
    std::string subdomain = parameters.get_string("subdominio") + "-" + name;
    return settings.get_string(settings.has(subdomain) ? subdomain : name);
}

} // namespace

std::optional<vti::ibundle> read_settings(const std::string& root, std::string_view module_name)
{
    vti::ibundle settings;
    bool has_own = read_file(root + "/" + std::string{module_name} + ".ini", settings);
    bool has_shared = read_file(root + "/" + std::string{shared_file}, settings);
    if (!has_own && !has_shared)
        return std::nullopt;
    return settings;
}

CompanyConnection find_connection(const vti::ibundle& settings, const vti::ibundle& parameters,
                                  std::string_view variable)
{
    CompanyConnection connection;
    connection.descriptor = connection_value(settings, parameters, variable);
    // Credentials inside the descriptor's parentheses may hold a bar of their own.
    std::size_t end = connection.descriptor.rfind(')');
    std::size_t bar = connection.descriptor.find('|', end == std::string::npos ? 0 : end);
    if (bar != std::string::npos) {
        connection.company = company_number(std::string_view{connection.descriptor}.substr(bar + 1));
        connection.descriptor.resize(bar);
    }
    if (connection.descriptor.empty())
        throw connection_variable_exception(variable);
    return connection;
}

} // namespace service
