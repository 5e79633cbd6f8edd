#pragma once

#include "database_commands.hpp"

namespace admin {

int add_company(Arguments arguments);
int make_token_keys(Arguments arguments);
int print_token(Arguments arguments);

} // namespace admin
