#pragma once

#include "business/master_data/xml_export.hpp"

#include <map>
#include <optional>
#include <set>
#include <span>
#include <string_view>

namespace business {

using core::Status;
struct XmlImportOptions {
    bool overwrite = false; // also the columns of records that are here already,
    std::set<std::string_view> always_overwritten = {}, never_overwritten = {}; // but for these tables
    bool always_new = false;           // looks for none that are here
    int only_type = 0;                 // concepts of other types are found or made, but not filled
    int forbidden_type = 0;            // those are not even made, and an error is recorded
    std::optional<int> group = {};     // of new rows in tables of typed codes
    bool into_current_company = false; // rows that belong to a company become rows of this one
    bool traces_warnings = true;       // about references that do not come
    bool shows_progress = true;
};

// The ids that records have here, by those that they had there.
using ImportedIds = std::map<ExportRecord, int>;

// Brings master records from another company database, which saved the rows of each table in a file:
// "con_12.xml", of batch 12, in the folder of temporary files. A record that is here already is found
// by its code or another natural key; what it refers to comes first, and each record once. Fails at
// the first of the records that does not come. The caller has a transaction.
Status import_xml_records(CompanyDatabase& database, int batch, std::span<const ExportRecord> records,
                          ImportedIds& ids, const XmlImportOptions& options = {});

// One record, into the row with the target's id, which is made when it is missing; with target 0 as
// above. Answers its id here.
core::Read<int> import_referenced_record(CompanyDatabase& database, int batch, const ExportRecord& record,
                                         int target, ImportedIds& ids, const XmlImportOptions& options = {});

} // namespace business
