#pragma once

#include "variant/bundle.hpp"

#include <string>
#include <string_view>

namespace service {

// What the log may show of a document: the same without keys, tokens, passwords and the rows of
// table cab that hold them.
vti::ibundle without_secrets(const vti::ibundle& document);

// A settings value such as "SRV - DB (SQLSERVER <user|password>)" without its credentials.
std::string without_credentials(std::string_view connection);

} // namespace service
