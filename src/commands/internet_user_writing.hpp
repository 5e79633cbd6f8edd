#pragma once

#include "service/api_common.hpp"
#include "service/command.hpp"

namespace commands {

extern const service::Command put_internet_user;
extern const service::Command clean_internet_user;

// Makes or changes the internet user of a login and answers his id. The login moves to the records
// that he is linked to. Of the user's data "resumen", "email", "rol", the ids of his records and
// "aplicacion" count; what is missing stays as it is.
int put_iuser(service::ApiCommon& api, const std::string& login, const vti::ibundle& user);

// The errors that the descriptions of the commands for users name.
std::vector<service::coded_exception> user_errors();

} // namespace commands
