#pragma once

#include "dictionary/company_database.hpp"

#include <string>
#include <string_view>

namespace business {

using dictionary::CompanyDatabase;

// A price after a chain of discounts: "10 5" takes 10 % and then 5 % of the rest, "5$" takes 5 from
// it. -1 decimals leave it unrounded.
double apply_discount_chain(std::string_view discounts, int decimals, double value);

// What a line asks: which price holds for this product?
struct PriceQuestion {
    int document_type = 0;
    int side = 0;   // 4 sales, 5 purchases, 50 and 55 rentals; 0 and 40: as the document
    int entity = 0; // customer or supplier
    int product = 0;
    int work = 0;
    int warehouse = 0;
    int agreement = 0; // the document itself, when it is a framework agreement
    int date = 0;
    double quantity = 0;
    int new_or_used = -1;                     // -1: either
    std::optional<std::string> currency = {}; // absent: any
};

struct LinePriceResult {
    bool is_priced = false;
    int tariff = 0; // 0: none, -1: a framework agreement
    double net = 0; // after the tariff's own discounts
    double gross = 0;
    std::string applied_discount; // "10 5"
    int promotional_product = 0;
    bool depends_on_quantity = false;
};
int determine_line_price(CompanyDatabase& database, const PriceQuestion& question, LinePriceResult& result);

} // namespace business
