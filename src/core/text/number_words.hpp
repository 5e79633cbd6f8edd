#pragma once

#include <string>

namespace core {

// Amounts for cheques and contracts, in Spanish capitals or their translation. The sign does not
// show, and 0 is an empty text.

enum class Gender { feminine, masculine }; // of what is counted

std::string int_to_words(int value, Gender gender);

// At most 6 decimals, without the zeros at their end: 21.50 is VEINTIUNO CON CINCO. From 10^18
// on the text is "********".
std::string double_to_words(double value, int decimals, Gender gender);

} // namespace core
