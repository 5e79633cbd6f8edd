#pragma once

#include <string_view>

namespace upgrade {

class Upgrade;

// For a table that changed its form: without rows it goes, and its next check makes it anew. With rows it
// stays, and that check adds what it lacks.
void drop_table_if_empty(Upgrade& upgrade, std::string_view table);

} // namespace upgrade
