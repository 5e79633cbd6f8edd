#pragma once

#include "core/translation.hpp"

#include <string>

namespace dictionary {

// Who works with a company database. Requests are served as the default user: without
// delegation, work, employee, agent or roles.
struct UserSecurity {
    std::string code = core::translate("defecto");
    std::string name = core::translate("Usuario por defecto");
    std::string origin_delegation;
    std::string delegation;
    std::string work;
    int employee = 0;
    int agent = 0;

    const std::string& delegation_code() const
    {
        return origin_delegation.empty() ? delegation : origin_delegation;
    }
};

} // namespace dictionary
