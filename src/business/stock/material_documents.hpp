#pragma once

#include "core/verdict.hpp"
#include "dictionary/company_database.hpp"

#include <vector>

namespace business {

using core::Status;
using core::Verdict;
using dictionary::CompanyDatabase;

// Documents about material rather than about sales and purchases: warehouse documents (type 30),
// purchase plannings (36), requisitions (48), consumption reports (49), rental reports (50) and contracts
// (55), provisional returns (56), inventories (82) and work orders (87).

bool is_material_document_type(int type);

// What a line has to do with a line of another document, or with that document as a whole.
struct MaterialLink {
    int own_line = 0;
    int document = 0;
    int line = 0;
    int document_class = 0; // of a rental report: 1 for out, 2 for back
    double quantity = 0;
    int new_or_used = 0;
    bool is_origin = false; // where a line of a contract comes from, which does not keep it

    bool holds(int id) const { return own_line == id && !is_origin; }
};
Status read_material_links(CompanyDatabase& database, int type, int id, std::vector<MaterialLink>& links);

// Whether other documents build on its lines, or on itself.
Verdict check_material_document(CompanyDatabase& database, int type, int id);

// With their serial numbers, movements of stock and characteristics; refused when they have to stay.
Verdict delete_material_lines(CompanyDatabase& database, int type, int id);

Verdict delete_material_line(CompanyDatabase& database, int type, int id, int line);

} // namespace business
