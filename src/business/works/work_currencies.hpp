#pragma once

#include "dictionary/company_database.hpp"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace business {

using core::Status;
using dictionary::CompanyDatabase;

struct WorkCurrency {
    std::string code;
    double rate = 0; // as the work counts it
    int date = 0;
    std::string name;
    std::string symbol;
    int price_decimals = 0;
    int amount_decimals = 0;
    int id = 0; // of its row
};

// The currencies that a work deals in (obrdiv), beside its own.
class WorkCurrencies {
public:
    Status read_work_currencies(CompanyDatabase& database, int work);

    // What a unit of a currency is worth in the one of the work; no value when nobody knows, which is
    // recorded.
    std::optional<double> find_work_currency_rate(std::string_view code) const;
    const WorkCurrency* find(std::string_view code) const;
    const std::string& work_currency() const { return work_currency_; }

    std::vector<WorkCurrency> currencies;

private:
    std::string company_currency_;
    std::string work_currency_;
    double work_rate_ = 0;
};

} // namespace business
