#include "service/secrets.hpp"

#include "ado/connection_text.hpp"
#include "core/text/characters.hpp"
#include "core/text/text.hpp"
#include "database/records/table_record.hpp"
#include "dictionary/secrets.hpp"
#include "variant/json_format.hpp"

#include <algorithm>

namespace service {

namespace {

// In names of requests and settings, also as "api_key" and "X-Api-Key". The service's own travel as one
// text in "wso_config".
constexpr std::string_view secret_words[] = {
    "apikey",     "token",    "pass",          "contrase", "clave",     "pwd",
    "privatekey", "authkeys", "authorization", "cookie",   "wsoconfig", "secret",
};

bool is_secret(std::string_view name)
{
    std::string key = core::str_lower(name);
    std::erase_if(key, [](char c) { return c == '_' || c == '-'; });
    return dictionary::is_name_of_secret(name) ||
           std::ranges::any_of(secret_words,
                               [&](std::string_view word) { return key.find(word) != key.npos; });
}

// A document may also travel as a text, and in "datbin" any text is one: XML, settings, Base64. One that
// cannot be read is not shown.
std::string visible_text(std::string_view name, const std::string& text)
{
    const std::string_view content = core::trim_view(text);
    const bool is_document = content.starts_with('{') || content.starts_with('[') ||
                             (core::str_lower(name) == "datbin" && !content.empty());
    if (!is_document)
        return text;
    vti::ibundle document;
    return vti::JsonFormat{}.read(content, document) == 0 ? vti::JsonFormat{}.write(without_secrets(document))
                                                          : "***";
}

vti::ivariant visible(std::string_view name, const vti::ivariant& value)
{
    if (const auto* bundle = value.get_if<vti::ibundle>())
        return without_secrets(*bundle);
    if (const auto* array = value.get_if<vti::ivarray>()) {
        vti::ivarray result;
        for (const vti::avariant& element : *array)
            result.add(visible(name, element));
        return result;
    }
    if (value.is<std::string>() || value.is<vti::ibinary>() || value.is<vti::imemo>())
        return visible_text(name, value.to_string());
    return value;
}

} // namespace

vti::ibundle without_secrets(const vti::ibundle& document)
{
    // Rows of table cab say by their codes what they hold. The service's own begin with "sw_".
    std::string code = document.get_string("cod");
    bool is_key_row = core::str_lower(code).find("sw_") != std::string::npos || is_secret(code);
    vti::ibundle result;
    for (const auto& [name, value] : document) {
        bool is_content = is_key_row && core::str_lower(name).starts_with("dat");
        result[name] = is_secret(name) || is_content ? vti::ivariant{"***"} : visible(name, value);
    }
    return result;
}

// Wherever they stand: a descriptor has them between "<" and ">", perhaps written as in markup, a
// connection string under names of their own.
std::string without_credentials(std::string_view connection)
{
    std::string text{connection};
    if (std::size_t open = std::min(text.find('<'), text.find("&lt;")); open != std::string::npos) {
        std::size_t close = text.find_last_of(">;"); // also of "&gt;"
        text.erase(open, close == std::string::npos || close < open ? std::string::npos : close + 1 - open);
    }
    if (text.find('=') == std::string::npos)
        return text;
    std::string shown;
    const ado::ConnectionText parts{text};
    for (const auto& [name, value] : parts.entries()) {
        bool is_credential = false;
        for (std::string_view credential : {"PWD", "Password", "UID", "User ID"})
            is_credential = is_credential || database::same_name(name, credential);
        shown += (shown.empty() ? "" : ";") + name + "=" + (is_credential ? "" : value);
    }
    return shown;
}

} // namespace service
