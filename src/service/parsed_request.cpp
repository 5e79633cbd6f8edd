#include "service/parsed_request.hpp"

#include "core/text/text.hpp"
#include "service/errors.hpp"
#include "variant/json_format.hpp"
#include "variant/key_value_format.hpp"
#include "variant/logger.hpp"
#include "variant/xml_format.hpp"

#include <algorithm>

namespace service {

namespace {

constexpr std::string_view application_key = "application";

vti::ibundle read_head(std::string_view text)
{
    vti::ibundle head;
    vti::HeaderFormat{}.read(text, head);
    return head;
}

// In XML an empty element is all that an empty text can be.
void fill_empty_elements(vti::ivariant& value)
{
    if (auto* bundle = value.get_if<vti::ibundle>())
        for (auto& [name, member] : *bundle)
            fill_empty_elements(member);
    else if (auto* array = value.get_if<vti::ivarray>())
        for (vti::avariant& element : *array)
            fill_empty_elements(element);
    else if (value.is_null())
        value = "";
}

// None when the body cannot be read: such a request is for nobody.
vti::ibundle read_parameters(std::string_view body)
try {
    vti::ibundle document;
    if (!read_body(body, document))
        vti::Logger::of_thread().log_exception(empty_argument_exception("http body"));
    else if (document.empty())
        vti::Logger::of_thread().log_exception(property_invalid_exception("http body"));
    vti::avariant* parameters = document.find("request.parameters", '.');
    return parameters && parameters->is<vti::ibundle>() ? std::move(parameters->get<vti::ibundle>())
                                                        : vti::ibundle{};
} catch (const std::exception&) {
    return {};
}

std::size_t json_values(std::string_view text)
{
    std::size_t values = 0;
    bool quoted = false;
    for (std::size_t at = 0; at < text.size(); ++at) {
        char c = text[at];
        values += !quoted && (c == ',' || c == '[' || c == '{');
        quoted = quoted != (c == '"');
        at += c == '\\';
    }
    return values;
}

} // namespace

bool is_of_modest_size(std::string_view body)
{
    constexpr std::size_t most_values = 100'000;
    if (!core::trim_view(body).starts_with('<'))
        return body.size() <= most_values || json_values(body) <= most_values;
    std::size_t values = std::ranges::count_if(body, [](char c) { return c == '<' || c == '='; });
    return values <= most_values && body.find("<!ENTITY") == body.npos && body.find("<!ATTLIST") == body.npos;
}

bool read_body(std::string_view text, vti::ibundle& document)
{
    constexpr std::string_view mark = "\xEF\xBB\xBF"; // some programs begin every text with it
    if (text.starts_with(mark))
        text.remove_prefix(mark.size());
    text = core::trim_view(text);
    if (text.size() < 2 || !is_of_modest_size(text))
        return false;
    char first = text.front(), last = text.back();
    if ((first == '{' && last == '}') || (first == '[' && last == ']'))
        vti::JsonFormat{}.read(text, document);
    else if (first == '<' && last == '>') {
        vti::XmlFormat{}.read(text, document);
        for (auto& [name, member] : document)
            fill_empty_elements(member);
    } else {
        return false;
    }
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
