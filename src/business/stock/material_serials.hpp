#pragma once

#include "business/stock/stock.hpp"

namespace business {

// The serial numbers and batches of warehouse documents, consumption reports and rental reports go the
// way that their header says.
bool has_material_serials(int document_type);
Status move_material_serial(CompanyDatabase& database, int document_type, int line,
                            const SerialRecord& serial, SerialEffect effect);

// Takes those of a line back to where they were, and deletes their rows.
Status undo_material_serials(CompanyDatabase& database, int document_type, int line);

} // namespace business
