#pragma once

#include "database_commands.hpp"

namespace admin {

[[nodiscard]] int add_company(Arguments arguments);
[[nodiscard]] int make_token_keys(Arguments arguments);
[[nodiscard]] int print_token(Arguments arguments);

} // namespace admin
