#pragma once

#include "core/text/number_separators.hpp"

#include <string>
#include <string_view>

namespace core {

enum class Grouping {
    thousands,  // 1234567.5 gives 1.234.567,5
    point_only, // and 1234567,5
};

// From a plain number ("-1234.5") to the way people write it.
std::string number_localize(std::string_view number, Grouping grouping = Grouping::thousands);

// Decimals -1: as many as the number has, up to 15 digits in all. Below -1 the last decimal
// goes in halves: -2 gives steps of 0.05. Above 1e25 the text is 24 asterisks.
std::string double_to_text(double value, int decimals = -1);
std::string double_to_text_grouped(double value, int decimals = -1, Grouping grouping = Grouping::thousands);
std::string int_to_text_grouped(int value);

// A plain number without an exponent, exact to 15 digits: 0.000012.
std::string double_to_text_plain(double value);

// Half away from zero, forgiving what binary fractions lack: 2.345 to 2 decimals is 2.35.
double round_to_decimals(int decimals, double value);
double round_to_decimals(double, int) = delete; // the decimals come first

// Half away from zero and kept within the limits of an int.
int double_to_int(double value);

// From the way people write numbers, parentheses allowed. What is no number is 0.
int text_to_int(std::string_view text);
double text_to_double(std::string_view text);

// From plain numbers; reading stops at the first character that does not belong to one.
// A number beyond the limits of an int gives the limit.
int text_to_int_plain(std::string_view text);
double text_to_double_plain(std::string_view text);

} // namespace core
