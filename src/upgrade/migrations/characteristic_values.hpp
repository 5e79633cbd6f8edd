#pragma once

namespace upgrade {

class Upgrade;

// The technical data of lines of catalogues and budgets had tables of their own. They go to the one of all
// elements, and the old tables stay empty.
void check_characteristic_values(Upgrade& upgrade);

} // namespace upgrade
