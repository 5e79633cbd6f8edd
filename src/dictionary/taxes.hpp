#pragma once

#include "database/records/lookup_cache.hpp"
#include "dictionary/line_accounts.hpp"

namespace dictionary {

// The VAT rates of lines, concepts of type 23. Rates follow one another: a row of iva names the
// rate that takes its place and the date when it does. All answer the id of a rate, 0 when there
// is none.

struct VatOfLine {
    int entity = 0;
    int work_contract = 0;
    int work = 0;
    int date = 0; // 0: whatever rate is in the records
};
Read<int> vat_for_line(CompanyDatabase& database, Trade trade, const VatOfLine& line,
                       database::LookupCache& cache);

// The last rate that has taken the place of this one before a date.
Read<int> vat_in_force_forward(int vat, int date, database::LookupCache& cache);
// The first rate whose place this one takes only on a date or later.
Read<int> vat_replacement_at(int vat, int date, database::LookupCache& cache);

// In some countries a tax id has a type and a country.
bool uses_typed_tax_ids(CompanyDatabase& database);

} // namespace dictionary
