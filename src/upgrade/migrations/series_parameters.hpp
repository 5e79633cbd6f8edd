#pragma once

namespace upgrade {

class Upgrade;

// Whether new documents ask for their series and begin as drafts was decided for the whole database, and
// now for each company.
void migrate_series_parameters(Upgrade& upgrade);

} // namespace upgrade
