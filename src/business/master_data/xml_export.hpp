#pragma once

#include "dictionary/company_database.hpp"

#include <vector>

namespace business {

using core::Status;
using dictionary::CompanyDatabase;

// A row that travels to another company database.
struct ExportRecord {
    const database::TableRecord* table = nullptr;
    int id = 0;

    auto operator<=>(const ExportRecord&) const = default;
};

// A master record with all that must travel with it: what it refers to, the rows of concepts in the
// tables of their types, and its detail rows.
Status collect_export_records(CompanyDatabase& database, std::string_view table, int id,
                              std::vector<ExportRecord>& records);

} // namespace business
