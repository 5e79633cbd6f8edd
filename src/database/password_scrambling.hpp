#pragma once

#include <string>
#include <string_view>

namespace database {

// Two forms in which older settings hold a database's password. Anyone can undo them: they are
// read, never written, and protect nothing.
std::string password_unscramble_1(std::string_view bytes);
std::string password_unscramble_2(std::string_view letters);

} // namespace database
