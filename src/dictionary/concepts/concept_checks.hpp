#pragma once

#include <string_view>

namespace dictionary {

class CompanyDatabase;
struct ConceptRequest;

// What a new concept must meet, whoever creates it. They answer 0, or -1 with the reason.

// That it has a type, and a date at which concepts of the type may still be created.
int check_type_and_date(CompanyDatabase& database, const ConceptRequest& request);

// That the code of an account has the digits that entries are made on.
int check_account_code(CompanyDatabase& database, int type, std::string_view code);

} // namespace dictionary
