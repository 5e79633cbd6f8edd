#include "core/settings/secret_names.hpp"

#include "core/text/characters.hpp"

#include <algorithm>
#include <string>

namespace core {

namespace {

struct Secret {
    std::string_view word;       // in a name
    std::string_view table = {}; // where the whole name is the word; elsewhere it says something else
};

// The service's settings travel as one text in "wso_config"; "cnxext" and "cnxori" describe other databases.
constexpr Secret secrets[] = {
    {"apikey"},     {"token"},       {"pass"},       {"contrase"},      {"clave"},
    {"pwd"},        {"private_key"}, {"auth_keys"},  {"authorization"}, {"cookie"},
    {"wso_config"}, {"etalpas"},     {"osbpas"},     {"cnxcla"},        {"cnxext"},
    {"cnxori"},     {"cla", "ius"},  {"cla", "usu"}, {"cla", "sisusu"}, {"pas", "usuemp"},
};

} // namespace

bool is_secret(std::string_view name, std::string_view table)
{
    const std::string key = str_lower(name);
    return std::ranges::any_of(secrets, [&](const Secret& secret) {
        return secret.table.empty() ? key.find(secret.word) != key.npos
                                    : key == secret.word && str_lower(table) == secret.table;
    });
}

} // namespace core
