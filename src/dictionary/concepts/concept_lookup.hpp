#pragma once

#include "core/verdict.hpp"

#include <string>
#include <string_view>

namespace dictionary {

class CompanyDatabase;
using core::Read;

// Both answer an id, 0 when there is none.

// The concept of a type with this code, in a company or shared by all.
constexpr int current_company = -1;
Read<int> find_concept_by_code(CompanyDatabase& database, std::string_view code, int type,
                               int company = current_company);

// As codes are kept where capitals are demanded: without accents too.
std::string code_in_capitals(std::string_view code);

// An auxiliary account. Its code may come without its final zeros, or with digits too many.
Read<int> find_account_by_code(CompanyDatabase& database, std::string_view code);

} // namespace dictionary
