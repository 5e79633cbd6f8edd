#include "dictionary/user_security.hpp"

#include "core/error_record.hpp"
#include "core/text/collation.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"

#include <algorithm>
#include <atomic>

namespace dictionary {

using namespace core;

namespace {

std::atomic<bool> overrides_roles = false;

std::string joined(const std::vector<std::string>& roles)
{
    std::string text;
    for (auto& role : roles)
        text += (text.empty() ? "" : ",") + role;
    return text;
}

bool permission_allows(const UserSecurity& user, std::string_view object, UserAction action)
{
    auto found = std::ranges::find_if(user.permissions, [&](auto& permission) {
        return str_compare(permission.object, object, CompareMode::ignore_case) == 0;
    });
    bool is_listed = found != user.permissions.end() &&
                     found->actions.find(static_cast<char>(action)) != std::string::npos;
    return is_listed == (user.permission_mode == UserSecurity::PermissionMode::list_grants);
}

} // namespace

bool UserSecurity::has_role_of(std::string_view wanted) const
{
    return std::ranges::any_of(roles,
                               [&](const std::string& role) { return text_list_contains(wanted, role); });
}

void set_role_override(bool on)
{
    overrides_roles = on;
}

bool role_override_active()
{
    return overrides_roles;
}

bool check_role(const UserSecurity& user, std::string_view required_roles)
{
    required_roles = trim_view(required_roles);
    if (role_override_active() || required_roles.empty() || user.has_role_of(required_roles))
        return true;
    error_printf("%s\n\n(Usu:%s   Roles:%s <> %s)",
                 translate("No tiene el rol necesario para ejecutar esta operación"), user.code,
                 joined(user.roles), required_roles);
    return false;
}

bool check_action_permission(const UserSecurity& user, std::string_view object, UserAction action)
{
    if (object.empty() || permission_allows(user, object, action))
        return true;
    error_printf("%s\n\n(%s:%s   %s:%s   %s:%s.%c)",
                 translate("No tiene permisos para realizar esta acción\n"
                           "Póngase en contacto con el administrador de la base de datos."),
                 translate("Usuario"), user.code, translate("Roles"), joined(user.roles), translate("Acción"),
                 object, static_cast<char>(action));
    return false;
}

} // namespace dictionary
