#pragma once

#include "dictionary/company_database.hpp"

#include <string_view>

namespace business {

using core::Status;
using dictionary::CompanyDatabase;

// Technical data of products and of the lines that name them (table relelecar), each with a type of
// value. Elements of type 3 are products; other types are those of the lines' documents.

std::string characteristic_type_name(int value_type);
core::Read<int> characteristic_value_type(CompanyDatabase& database, int characteristic);
Status element_characteristic_ids(CompanyDatabase& database, int element, int element_type,
                                  std::vector<int>& rows);

// Without an element there is nothing to do.
Status copy_product_characteristics(CompanyDatabase& database, int product, int element, int element_type);
Status delete_element_characteristics(CompanyDatabase& database, int element, int element_type);

// The row of a characteristic (auxcartec) of an element, which is made when it is missing. 0 when
// the characteristic does not exist.
core::Read<int> set_product_characteristic(CompanyDatabase& database, int characteristic, int element,
                                           int element_type);
// Into the column for the row's type of value: "1,5" as a decimal, "15/3/2024" as a date.
Status write_characteristic_value(CompanyDatabase& database, int row, std::string_view text);

} // namespace business
