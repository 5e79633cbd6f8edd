#pragma once

#include "database/records/lookup_cache.hpp"

#include <string>
#include <string_view>

namespace dictionary {

class CompanyDatabase;
using core::Read;

// An amount as people read it, with the decimals of the company: "1.234,50".
std::string format_amount(const CompanyDatabase& database, double amount);
// What binary fractions leave behind does not count: anything below 0.00001 is 0.
double round_to_6_decimals(double value);

// Whether a code is the company's own currency, which an empty one means too.
bool is_own_currency(CompanyDatabase& database, std::string_view currency);

// How a currency stands to the company's own: a column of its row in divmon.
core::Cvar currency_table_value(CompanyDatabase& database, std::string_view column,
                                std::string_view currency);

// Rates of a date, or the usual ones without one.
Read<double> currency_rate_at(CompanyDatabase& database, std::string_view currency, int date,
                              database::LookupCache& cache);
Read<double> exchange_rate_between_currencies(CompanyDatabase& database, int date, std::string_view from,
                                              std::string_view to, database::LookupCache& cache);

// Whether the discounts of a customer's or supplier's lines change the price rather than the total.
// An entity may say so itself, else the company does.
Read<bool> discount_modifies_price(CompanyDatabase& database, int entity);

} // namespace dictionary
