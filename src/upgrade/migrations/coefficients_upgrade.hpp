#pragma once

namespace upgrade {

class Upgrade;

// The coefficients of works, of their contracts and of their phases were columns of their own until
// 2006. They become one text, in tables where no row has one yet.
void convert_coefficients(Upgrade& upgrade);

// Drops the old columns of works, unless one has values that are not in its text.
void drop_old_coefficients(Upgrade& upgrade);

} // namespace upgrade
