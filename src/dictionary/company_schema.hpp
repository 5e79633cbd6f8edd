#pragma once

#include "database/records/table_record.hpp"

namespace dictionary {

// The 1,024 tables of company.schema.
extern const database::Schema company_schema;

} // namespace dictionary
