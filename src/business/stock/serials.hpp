#pragma once

#include "business/record_fields.hpp"
#include "dictionary/company_database.hpp"

#include <vector>

namespace business {

using dictionary::CompanyDatabase;

// A serial number or batch of a line, in the table of the line's document: "dvaproser".
struct SerialRecord {
    int ide = 0;
    std::string ser;
    double can = 0;
    int fec = 0; // expiry
    std::string tex;
    std::string NScod1, NScod2;
    int invide = 0; // fixed asset
};

Status read_line_serials(CompanyDatabase& database, int document_type, int line,
                         std::vector<SerialRecord>& serials);

} // namespace business
