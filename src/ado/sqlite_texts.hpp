#pragma once

struct sqlite3;

namespace ado {

// SQLite by itself knows the letter case of A to Z alone, and orders by bytes, which puts Á behind Z.
// This gives a connection a LIKE for which "íñigo" is "ÍÑIGO", as it is for other engines, and the
// collation PEOPLE. Indexes do not serve it: they were made for the order of bytes.
void add_text_functions(sqlite3* database);

} // namespace ado
