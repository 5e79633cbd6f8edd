#pragma once

#include <string>
#include <string_view>

namespace database {

// The name of a table or column as it stands in a statement for Oracle: a reserved word needs quotes, and
// then the capitals that Oracle gives to every name without them.
std::string oracle_name(std::string_view name);

} // namespace database
