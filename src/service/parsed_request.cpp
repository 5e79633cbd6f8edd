#include "service/parsed_request.hpp"

#include "core/text/text.hpp"
#include "service/errors.hpp"
#include "variant/json_format.hpp"
#include "variant/key_value_format.hpp"
#include "variant/logger.hpp"
#include "variant/xml_format.hpp"

namespace service {

namespace {

constexpr std::string_view application_key = "application";

vti::ibundle read_head(std::string_view text)
{
    vti::ibundle head;
    vti::HeaderFormat{}.read(text, head);
    return head;
}

// None when the body cannot be read: such a request is for nobody.
vti::ibundle read_parameters(std::string_view body)
try {
    vti::ibundle document;
    if (!read_body(body, document))
        vti::Logger::instance().log_exception(empty_argument_exception("http body"));
    else if (document.empty())
        vti::Logger::instance().log_exception(property_invalid_exception("http body"));
    const vti::ibundle* parameters = document.find_bundle("request.parameters", nullptr, '.');
    return parameters ? *parameters : vti::ibundle{};
} catch (const std::exception&) {
    return {};
}

} // namespace

bool read_body(std::string_view text, vti::ibundle& document)
{
    text = core::trim_view(text);
    if (text.size() < 2)
        return false;
    char first = text.front(), last = text.back();
    if ((first == '{' && last == '}') || (first == '[' && last == ']'))
        vti::JsonFormat{}.read(text, document);
    else if (first == '<' && last == '>')
        vti::XmlFormat{}.read(text, document);
    else
        return false;
    return true;
}

std::optional<ParsedRequest> parse_request(const Request& request, std::string_view application)
{
    if (request.command != "app")
        return std::nullopt;
    ParsedRequest parsed;
    parsed.head = read_head(request.head);
    std::string named = parsed.head.get_string(application_key);
    if (!named.empty() && named != application)
        return std::nullopt;
    parsed.parameters = read_parameters(request.body);
    if (parsed.parameters.get_string(application_key) != application)
        return std::nullopt;

    // The head names the command only when it says all three.
    parsed.version = parsed.head.get_long("version");
    parsed.command = parsed.head.get_string("command");
    if (named.empty() || parsed.command.empty() || parsed.version == 0) {
        parsed.version = parsed.parameters.get_long("version");
        parsed.command = parsed.parameters.get_string("command");
    }
    return parsed;
}

std::string application_of(const Request& request)
{
    std::string application = read_head(request.head).get_string(application_key);
    return application.empty() ? read_parameters(request.body).get_string(application_key) : application;
}

} // namespace service
