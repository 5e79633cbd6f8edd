#pragma once

#include "dictionary/company_database.hpp"

#include <map>

namespace business {

// Moments are fractions, of which the last digit may differ.
inline constexpr double half_a_second = 0.0000005;

using core::Status;
using dictionary::CompanyDatabase;

// Every movement (table mov) keeps the stock of its product in its warehouse after it (almcan) and
// the average price that this stock has cost (almpma).

// When something moves, as movements are ordered: 20240115.093000
double movement_time_value(int date, int hour);

// A warehouse keeps its stock and its value up to the date of its closing.
Status check_open(CompanyDatabase& database, int warehouse, int date);

struct NegativeStock {
    int date = 0; // 0: there was none
    double quantity = 0;
};

// Since when the stock of a product has changed, by warehouse. 0 stands for all of them.
using StockChanges = std::map<int, double>;

// Recalculates the movements of a product (0: of all) from then on, with those elsewhere that transfers join
// to them, and tells of the last time that a stock fell below 0. Locked movements stay as they are.
core::Read<std::map<int, NegativeStock>> recalculate_from(CompanyDatabase& database, int product,
                                                          const StockChanges& since);

// The stock and average price of a product in all warehouses that count for them.
Status update_product_totals(CompanyDatabase& database, int product);

core::Read<double> stock_at(CompanyDatabase& database, int product, int warehouse, double moment);

} // namespace business
