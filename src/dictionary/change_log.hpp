#pragma once

#include "core/variable.hpp"
#include "core/verdict.hpp"

#include <string_view>

namespace dictionary {

class CompanyDatabase;
using core::Status;

// The history of single columns of concepts, table concam. Parameter "logcam11" names the ones
// of type 11 that it keeps: "tot,fec", or "*" for all.
bool is_column_change_logged(CompanyDatabase& database, int type, std::string_view column);

// To be called while the column still holds its old value.
Status log_column_change(CompanyDatabase& database, int type, int id, std::string_view column,
                         const core::Cvar& new_value);

} // namespace dictionary
