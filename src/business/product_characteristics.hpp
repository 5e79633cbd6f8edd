#pragma once

#include "dictionary/company_database.hpp"

#include <string_view>

namespace business {

using dictionary::CompanyDatabase;

// Technical data of products and of the lines that name them (table relelecar), each with a type of
// value. Elements of type 3 are products; other types are those of the lines' documents.
int copy_product_characteristics(CompanyDatabase& database, int product, int element, int element_type);
int delete_element_characteristics(CompanyDatabase& database, int element, int element_type);

} // namespace business
