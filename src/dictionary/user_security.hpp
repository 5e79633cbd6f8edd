#pragma once

#include "core/translation/translation.hpp"

#include <string>
#include <string_view>
#include <vector>

namespace dictionary {

// Who works with a company database, and what that user may do. Requests are served as the
// default user: without delegation, work, employee, agent, roles or restrictions.
struct UserSecurity {
    std::string code = core::translate("defecto");
    std::string name = core::translate("Usuario por defecto");
    std::string origin_delegation;
    std::string delegation;
    std::string work;
    int employee = 0;
    int agent = 0;
    std::vector<std::string> roles;

    // Either all is allowed but what stands here, or nothing but what stands here.
    enum class PermissionMode { list_denies, list_grants };
    struct Permission {
        std::string object;  // "TIPTIPCLI"
        std::string actions; // letters of UserAction
    };
    PermissionMode permission_mode = PermissionMode::list_denies;
    std::vector<Permission> permissions;
    bool may_delete_all = false; // deletions ask for no permission

    const std::string& delegation_code() const
    {
        return origin_delegation.empty() ? delegation : origin_delegation;
    }
    // Whether the user has one of the roles "A,B"; no roles, none of them.
    bool has_role_of(std::string_view roles) const;
};

enum class UserAction : char { create = 'A', modify = 'M', add_new = 'N', remove = 'E' };

// An option of the host: every check of a role passes.
void set_role_override(bool on);
bool role_override_active();

// Both record why they refuse. No role wanted, or no object named, refuses nobody.
bool check_role(const UserSecurity& user, std::string_view required_roles);
bool check_action_permission(const UserSecurity& user, std::string_view object, UserAction action);

} // namespace dictionary
