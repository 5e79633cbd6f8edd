#pragma once

namespace upgrade {

class Upgrade;

// Charts may be kept in databases of their own, which no upgrade opens: their table follows this one's.
void check_gra_tables(Upgrade& upgrade);

} // namespace upgrade
