#pragma once

#include <string_view>

namespace dutil {

// What the parameters of requests are checked against. Texts of any length do no harm.

bool is_integer_text(std::string_view text); // -12
bool is_decimal_text(std::string_view text); // -12 or -12.5
bool is_email(std::string_view text);

// Spanish identity and tax numbers, letters in either case.
bool check_dni(std::string_view text); // 12345678Z, of people
bool check_nie(std::string_view text); // X1234567L, of foreigners
bool check_cif(std::string_view text); // B12345678, of companies: only the kind of its last character
bool check_nif(std::string_view text); // any of them, told apart by the first character

} // namespace dutil
