#pragma once

#include "business/documents/document.hpp"

namespace business {

// What a surcharge does to the totals of its document, column reccla.
namespace surcharge_class {
inline constexpr int charge = 0;   // to the taxable base
inline constexpr int discount = 1; // from it
inline constexpr int advance = 2;  // already paid
inline constexpr int retention = 3;
inline constexpr int retention_on_total = 4;
inline constexpr int other_retention = 5;
inline constexpr int returned_advance = 6;
inline constexpr int retention_of_vat = 7;
inline constexpr int addition_on_total = 8;
inline constexpr int deduction = 9;
} // namespace surcharge_class

// Some surcharges count for certain products only: for the amount of their lines, or for the part of
// the base that those are of all lines.
enum class ProductShare { amount, part_of_base };
double base_of_products(const DocumentSurcharge& surcharge, ProductShare share, double base);

// What a surcharge comes to, unless its base or its amount were typed by hand.
struct SurchargeAmount {
    double base = 0;
    double amount = 0;
};
SurchargeAmount surcharge_amount(const DocumentSurcharge& surcharge, double base);

// Typed by hand, they stay.
bool has_typed_base(const SurchargeRecord& surcharge);
bool has_typed_amount(const SurchargeRecord& surcharge);

bool is_in_peru(CompanyDatabase& database);

} // namespace business
