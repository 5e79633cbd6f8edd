#pragma once

#include "core/verdict.hpp"

#include <array>
#include <string>
#include <string_view>

namespace dictionary {

class CompanyDatabase;
using core::Read;
using core::Status;

// Accounts and hierarchies are trees by the length of their codes: where the levels have 1, 3
// and 8 digits, account 43000001 hangs on group 430, and that on group 4.
class AccountStructure {
public:
    enum class Chart {
        accounts,
        public_accounts,
        cost_centre, // each has levels of its own, and so has each hierarchy;
        hierarchy,   // their codes begin with the one of their owner: "C01.430"
    };
    Status init(CompanyDatabase& database, Chart chart, int owner = 0);

    int code_length(std::string_view code) const;   // its digits, without its owner
    int code_type(std::string_view code) const;     // of its concept; 0 when no level has such codes
    int level_of_code(std::string_view code) const; // from 1; 0 when no level has such codes
    std::string parent_code(std::string_view code) const;
    Read<int> parent_concept(std::string_view code) const; // 0 when there is none
    // Whether it belongs to the last level, where entries are made.
    bool is_detail_code(std::string_view code) const;
    int detail_digits() const { return levels_ == 0 ? 0 : digits_[levels_ - 1]; }

private:
    bool has_owner() const { return chart_ == Chart::cost_centre || chart_ == Chart::hierarchy; }

    CompanyDatabase* database_ = nullptr;
    Chart chart_ = Chart::accounts;
    std::array<int, 8> digits_{}; // of a whole code at each level
    int levels_ = 0;
    bool allows_more_digits_ = false; // at the last level
};

// Gives a new cost centre ("cen") or hierarchy ("jer") the levels of another.
Status copy_levels(CompanyDatabase& database, std::string_view table, int target, int source);

} // namespace dictionary
