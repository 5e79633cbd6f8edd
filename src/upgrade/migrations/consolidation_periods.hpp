#pragma once

namespace upgrade {

class Upgrade;

// Consolidation had one chart of accounts and one set of companies for all time. Each period with a
// portfolio gets its copy, where no period has one yet.
void copy_consolidation_to_periods(Upgrade& upgrade);

} // namespace upgrade
