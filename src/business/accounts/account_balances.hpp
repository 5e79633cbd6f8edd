#pragma once

#include "dictionary/company_database.hpp"

#include <array>
#include <map>
#include <utility>

namespace business {

using core::Status;
using dictionary::CompanyDatabase;

// Adds amounts to the balances of accounts (sal) or analytic accounts (salapa), and to those of all
// groups above them. A row holds what an account has come to by the end of each period of a fiscal
// year: 0 is its opening, 1 to 12 its months, 13 its closing.
class BalanceAccumulator {
public:
    enum class Ledger { accounts, analytic };
    enum class Entry { ordinary, special }; // one that opens or closes the year
    enum class Rows { add_to, make_anew };  // for a ledger that was emptied
    explicit BalanceAccumulator(CompanyDatabase& database, Ledger ledger = Ledger::accounts,
                                Entry entry = Entry::ordinary, Rows rows = Rows::add_to)
        : database_(database)
        , ledger_(ledger)
        , entry_(entry)
        , rows_(rows)
    {
    }

    // Where the company allows no negative amounts, those may change to the other side.
    enum class Negative { keep, change_side };
    void add_line(int date, int account, double debit, double credit, Negative negative = Negative::keep);
    // Within the caller's transaction
    Status write();

private:
    static constexpr int periods = 14;
    struct Amounts {
        std::array<double, periods> debit{};
        std::array<double, periods> credit{};
        bool are_zero() const;
    };
    using Key = std::pair<int, int>; // fiscal year and account

    void add(Amounts& sum, const Amounts& amounts) const;
    Status read_parents();
    Status parent(int account, int& parent);
    Status add_to_groups();
    Status write_row(const Key& key, const Amounts& amounts);
    Status change_row(const Key& key, const Amounts& amounts, int& changed);

    CompanyDatabase& database_;
    Ledger ledger_;
    Entry entry_;
    Rows rows_;
    std::map<Key, Amounts> balances_; // in an order that two writers share: they do not lock each other out
    std::map<int, int> parents_;      // of accounts and groups
};

} // namespace business
