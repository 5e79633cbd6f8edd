#pragma once

namespace upgrade {

class Upgrade;

// Budgets and catalogues of products are trees, which had several top rows. All hang from one root now,
// the product with the code ".".
void check_root_concepts(Upgrade& upgrade);

} // namespace upgrade
