#pragma once

#include "core/verdict.hpp"

#include <string_view>

namespace dictionary {

class CompanyDatabase;
struct ConceptRequest;
using core::Verdict;

// What a new concept must meet, whoever creates it.

// That it has a type, and a date at which concepts of the type may still be created.
Verdict check_type_and_date(CompanyDatabase& database, const ConceptRequest& request);

// That the code of an account has the digits that entries are made on.
Verdict check_account_code(CompanyDatabase& database, int type, std::string_view code);

} // namespace dictionary
