#pragma once

#include "business/document_types.hpp"
#include "business/prices/tariff_formula.hpp"

#include <vector>

namespace business {

// As the entity of a question: whoever it is.
inline constexpr int any_entity = -1;

// A tariff that holds for a question.
struct Tariff : TariffRow {
    TariffPrice price;
};

// Sales, purchases or rentals, also where the question leaves it to its document.
PriceSide price_side(const PriceQuestion& question);

// The tariffs of customers, suppliers or rentals that hold for a question, with their prices. The
// work may fix the date whose tariffs count.
Read<std::vector<Tariff>> find_tariff(CompanyDatabase& database, PriceQuestion question);

} // namespace business
