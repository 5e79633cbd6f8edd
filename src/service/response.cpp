#include "service/response.hpp"

#include "core/text/characters.hpp"
#include "variant/json_format.hpp"

namespace service {

namespace {

constexpr int first_version = 10;

bool speaks_sql(std::string_view message)
{
    std::string text = core::str_lower(message);
    for (std::string_view word : {"select", "update", "insert into", "delete"})
        if (text.find(word) != std::string::npos)
            return true;
    return false;
}

} // namespace

Response::Response(ErrorTexts error_texts)
    : error_texts_(error_texts)
{
    document_["Response"] = vti::ibundle{};
    set_error(coded_exception{"SUCCESS"});
    set_version(first_version);
}

vti::ivariant& Response::member(std::string_view name)
{
    return document_.child_bundle("Response")[name];
}

void Response::set_error(const coded_exception& status)
{
    member("text") = shown_text(status);
    member("code") = status.code();
    set_head("code", status.code());
}

std::string Response::shown_text(const coded_exception& status) const
{
    bool masked = error_texts_ == ErrorTexts::masked && speaks_sql(status.message());
    return masked ? "En la ejecución de la sentencia SQL" : status.message();
}

void Response::set_version(int version)
{
    member("version") = version;
    set_head("version", version);
}

void Response::set_version_name(std::string_view name)
{
    document_.set("response.meta_data.version_name", name, '.');
}

void Response::set_version_code(int code)
{
    document_.set("response.meta_data.version_code", code, '.');
}

void Response::set_command(std::string_view name)
{
    set_head("command", name);
}

void Response::set_head(std::string_view name, vti::ivariant value)
{
    head_[name] = std::move(value);
}

// The host puts the caller's own origin in the place of the word.
void Response::set_headers()
{
    set_head("Content-Type", "text/html; charset=utf-8");
    set_head("Access-Control-Allow-Origin", "Origin");
    set_head("Access-Control-Allow-Credentials", "true");
}

vti::ibundle& Response::data()
{
    return document_.child_bundle("Response").child_bundle("data");
}

vti::ivarray& Response::data_array()
{
    return document_.child_bundle("Response").child_array("data");
}

std::string Response::envelope() const
{
    std::string text = "<head>";
    for (const auto& [name, value] : head_)
        text += name + ":" + value.to_string() + "\r\n";
    text += "</head><body>";
    vti::JsonFormat{}.write_to(document_, text);
    text += "</body><sesion></sesion>";
    return text;
}

} // namespace service
