#pragma once

#include "core/verdict.hpp"

#include <string_view>

namespace dictionary {

class CompanyDatabase;
struct ConceptRequest;
using core::Verdict;

// That nobody has closed the date, or blocked it for the type, unless the user has a role that is let
// through. The date is that of the concept's record: a supplier's invoice of a closed year may come in the
// next one.
enum class ConceptUse { creation, change };
Verdict check_open_date(CompanyDatabase& database, int type, int date, ConceptUse use);
Verdict check_open_date(CompanyDatabase& database, int id); // before a concept, or a part of it, changes

// What a new concept must meet, whoever creates it.

// That it has a type, and a date at which concepts of the type may still be created.
Verdict check_type_and_date(CompanyDatabase& database, const ConceptRequest& request);

// That the code of an account has the digits that entries are made on.
Verdict check_account_code(CompanyDatabase& database, int type, std::string_view code);

} // namespace dictionary
