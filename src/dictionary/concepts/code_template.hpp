#pragma once

#include <string>
#include <string_view>

namespace dictionary {

class CompanyDatabase;

// What the tags of a code template stand for, beside the user, the company and its fiscal year.
struct CodeValues {
    int date = 0; // today when 0
    std::string work = {};
    std::string delegation = {};
    std::string keys = {}; // for other tags: "<FAM>=A1;<NAT>=20"
};

// Stands in a code for a value that is missing.
inline constexpr std::string_view missing_code_value = "*???*";

// "F<AÑO2>" gives "F24". Tags count in any letter case.
std::string expand_code_template(CompanyDatabase& database, std::string_view code_template,
                                 const CodeValues& values = {});

} // namespace dictionary
