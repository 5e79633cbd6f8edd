#pragma once

namespace upgrade {

class Upgrade;

// Reports of rented material knew the date at which they were last invoiced. It goes to their relation
// with the invoices, to the one of that day if there is one.
void generate_rental_history(Upgrade& upgrade);

} // namespace upgrade
