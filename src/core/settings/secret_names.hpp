#pragma once

#include <string_view>

namespace core {

// Whether a name stands for a key, a token or a password: in a document, or of a table's column.
bool is_secret(std::string_view name, std::string_view table = {});

} // namespace core
