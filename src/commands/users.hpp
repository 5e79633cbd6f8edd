#pragma once

#include "service/command.hpp"

namespace service {
class ApiCommon;
}

namespace commands {

// Users as a whole: the internet user with the contact person, the employee and the resource that
// one person is.
extern const service::Command save_user;

struct UserRecords {
    int internet_user = 0;
    int contact_person = 0;
    int employee = 0; // 0: none
    int resource = 0; // the same
};

// Finds the user's records by his login, makes a missing contact person, and an employee and a
// resource where he asks for them, and gives all of them access.
UserRecords put_user(service::ApiCommon& api, vti::ibundle user);

} // namespace commands
