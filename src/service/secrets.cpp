#include "service/secrets.hpp"

#include "core/characters.hpp"

#include <array>

namespace service {

namespace {

bool is_secret(std::string_view name)
{
    constexpr std::array words{"apikey", "token",   "pass",   "contrase",      "private_key", "auth_keys",
                               "pwd",    "etalpas", "osbpas", "authorization", "cookie"};
    std::string key = core::str_lower(name);
    for (std::string_view word : words)
        if (key.find(word) != std::string::npos)
            return true;
    return false;
}

vti::ivariant visible(const vti::ivariant& value)
{
    if (const auto* bundle = value.get_if<vti::ibundle>())
        return without_secrets(*bundle);
    if (const auto* array = value.get_if<vti::ivarray>()) {
        vti::ivarray result;
        for (const vti::avariant& element : *array)
            result.add(visible(element));
        return result;
    }
    return value;
}

} // namespace

vti::ibundle without_secrets(const vti::ibundle& document)
{
    // The service keeps its own keys in rows of table cab whose codes begin like this.
    bool is_key_row = core::str_lower(document.get_string("cod")).find("sw_") != std::string::npos;
    vti::ibundle result;
    for (const auto& [name, value] : document) {
        bool is_content = is_key_row && core::str_lower(name).starts_with("dat");
        result[name] = is_secret(name) || is_content ? vti::ivariant{"***"} : visible(value);
    }
    return result;
}

std::string without_credentials(std::string_view connection)
{
    std::string text;
    for (std::string_view rest = connection; !rest.empty();) {
        std::size_t open = std::min(rest.find('<'), rest.size());
        text += rest.substr(0, open);
        std::size_t close = rest.find('>', open);
        rest.remove_prefix(close == std::string_view::npos ? rest.size() : close + 1);
    }
    // A whole connection string names its credentials.
    for (std::string_view name : {"pwd=", "password=", "uid=", "user id="}) {
        for (std::size_t at = core::str_lower(text).find(name); at != std::string::npos;) {
            std::size_t value = at + name.size();
            text.erase(value, std::min(text.find(';', value), text.size()) - value);
            at = core::str_lower(text).find(name, value);
        }
    }
    return text;
}

} // namespace service
