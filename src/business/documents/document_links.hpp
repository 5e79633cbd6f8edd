#pragma once

#include "business/documents/document.hpp"
#include "business/documents/link_graph.hpp"

namespace business {

// Lines go from document to document: an order takes them from an offer, a delivery from the order.
// Each source line knows how much of it went on (canped, canser, canfac), and each document whether all
// of it did (estped, estser, estfac), which may also move its situation.

// After a line has changed: what of it and of its sources went on.
Status update_source_links(Document& document, const DocumentLine& line);
// Before a line goes: its sources get back what it took, and the lines made from it lose their origin.
// With "refuse" a line that others were made from stays.
Verdict release_line_links(Document& document, const DocumentLine& line, Document::PassedOn passed_on);

// What of a line went on, and then the states of its document.
Status update_pending_quantities(CompanyDatabase& database, const LineLink& line);

Status update_document_states(Document& document);
Status update_document_states(CompanyDatabase& database, int type,
                              int id); // one that is not in memory

} // namespace business
