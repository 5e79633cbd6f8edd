#pragma once

#include "business/document_types.hpp"
#include "core/verdict.hpp"
#include "dictionary/company_database.hpp"

#include <string>
#include <string_view>

namespace business {

using core::Status;
using core::Verdict;
using dictionary::CompanyDatabase;

// The parts of an account text: "ES91 2100 0418 45 0200051332".
struct AccountParts {
    std::string international; // country and check digits
    std::string bank, branch, control, account;
};

// By the format of the account type (auxcueban), or the usual one without a type. Refuses a text that
// does not keep to it.
Verdict split_account(CompanyDatabase& database, int account_type, std::string_view text,
                      AccountParts& parts);

// Its bank and branch in table auxban; 0 when they are not there. Without an account type a text that
// is no account has none, which is no error.
struct AccountBank {
    int bank = 0;
    int branch = 0;
    std::string control, account;
};
Status find_bank_ids(CompanyDatabase& database, int account_type, std::string_view text, AccountBank& result);

// Whose account a type of collections or payments needs.
enum class BankClass { none, company, entity };
Status collection_type_bank_class(CompanyDatabase& database, Trade trade, int collection_type,
                                  BankClass& bank_class);

// Whether a mandate allows to collect from this account of a customer.
Verdict check_sepa_mandate(CompanyDatabase& database, int mandate, int customer, std::string_view account);

} // namespace business
