#pragma once

#include "dictionary/company_database.hpp"

#include <string>
#include <string_view>

namespace business {

using dictionary::CompanyDatabase;

// The parts of an account text: "ES91 2100 0418 45 0200051332".
struct AccountParts {
    std::string international; // country and check digits
    std::string bank, branch, control, account;
};

// By the format of the account type (auxcueban), or the usual one without a type.
int split_account(CompanyDatabase& database, int account_type, std::string_view text, AccountParts& parts);

// Its bank and branch in table auxban; 0 when they are not there.
struct AccountBank {
    int bank = 0;
    int branch = 0;
    std::string control, account;
};
int find_bank_ids(CompanyDatabase& database, int account_type, std::string_view text, AccountBank& result);

// Whether a mandate allows to collect from this account of a customer; the reason is recorded when not.
bool check_sepa_mandate(CompanyDatabase& database, int mandate, int customer, std::string_view account);

} // namespace business
