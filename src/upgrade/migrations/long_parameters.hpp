#pragma once

namespace upgrade {

class Upgrade;

// Values of parameters had no limit of length. Before a check gives them one, they are kept as they are.
void keep_long_parameters(Upgrade& upgrade);

// The fiscal address of a company is a text of any length again.
void keep_fiscal_addresses_as_bytes(Upgrade& upgrade);

} // namespace upgrade
