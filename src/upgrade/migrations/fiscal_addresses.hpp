#pragma once

namespace upgrade {

class Upgrade;

// Customers and suppliers had their addresses in a table of all addresses. The fiscal one goes to their
// own row, the others and the persons there to the addresses and contacts of concepts. The old table stays.
void migrate_fiscal_addresses(Upgrade& upgrade);

} // namespace upgrade
