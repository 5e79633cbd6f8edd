#pragma once

#include "business/documents/document_records.hpp"

namespace business {

// Which columns of documents, lines and surcharges fill which members, and in which types.
extern const RecordFields<DocumentHeader> header_fields;
extern const RecordFields<LineRecord> line_fields;
extern const RecordFields<SurchargeRecord> surcharge_fields;

} // namespace business
