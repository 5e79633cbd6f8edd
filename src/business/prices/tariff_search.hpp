#pragma once

#include "business/document_types.hpp"
#include "business/prices/tariff_formula.hpp"
#include "dictionary/concepts/concept_types.hpp"

#include <vector>

namespace business {

namespace tariff_side {
inline constexpr int sales = 4;
inline constexpr int purchases = 5;
inline constexpr int reference = 40; // who may be both
inline constexpr int rental_report = dictionary::type_code::rental_report;
inline constexpr int rental_contract = dictionary::type_code::rental_contract;
} // namespace tariff_side

// As the entity of a question: whoever it is.
inline constexpr int any_entity = -1;

// A tariff that holds for a question.
struct Tariff : TariffRow {
    TariffPrice price;
    bool is_priced = false;
};

// The tariffs of customers, suppliers or rentals that hold for a question, with their prices. The
// work may fix the date whose tariffs count.
int find_tariff(CompanyDatabase& database, PriceQuestion question, std::vector<Tariff>& tariffs);

} // namespace business
