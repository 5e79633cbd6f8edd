#pragma once

#include <string_view>

namespace database {

// Makes the file of a new database, without tables.
[[nodiscard]] int create_database_file(std::string_view connection_text);

// Writes an Access file without its unused space into a new one. Only the engine of Access does
// that, which has no driver here: the answer is -1 with this reason recorded.
[[nodiscard]] int compact_access_database(std::string_view source, std::string_view destination);

} // namespace database
