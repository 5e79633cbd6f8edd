#pragma once

#include "core/translation.hpp"

#include <string>
#include <vector>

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

// What the database-wide parameters of these names restrict.
struct SecurityOptions {
    bool seg_nobustod = false;
    bool seg_notalrh = false;
    std::vector<int> seg_notalrhnat; // ids of auxnap
    bool seg_notipno = false;
    bool seg_carprg = false;
};

} // namespace dictionary
