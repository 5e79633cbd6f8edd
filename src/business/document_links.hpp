#pragma once

#include "business/document.hpp"

namespace business {

// Lines go from document to document: an order takes them from an offer, a delivery from the order.
// Each source line knows how much of it went on, and each document whether all of it did (estped,
// estser, estfac), which may also move its situation. Operations answer 0, or -1 with the reason.

struct LineLink {
    int type = 0;
    int document = 0;
    int line = 0;
};

// After a line has changed: what of its sources went on.
int update_source_links(Document& document, const DocumentLine& line);
// Before a line goes: its sources get back what it took, and the lines made from it lose their origin,
// unless they keep it ("refuse").
int release_line_links(Document& document, const DocumentLine& line, Document::PassedOn passed_on);

// Of a document that need not be in memory.
int update_document_states(CompanyDatabase& database, int type, int id);

} // namespace business
