#pragma once

#include "database/statement.hpp"

#include <string>
#include <string_view>

namespace database {

// Codes as users type and read them.

bool has_wildcards(std::string_view text);            // any of #?*[]%
std::string wildcards_to_like(std::string_view text); // "AB?#*" gives "AB__%"

// The condition that a product's nature (auxpronat.cod) is in a list such as "A*,B"; empty for
// an empty list.
Statement code_list_condition(std::string_view list);

// The audit log keeps texts without apostrophes: they become acute accents.
std::string quote_to_acute(std::string_view text);

// The code in "COD · Description"; empty without the dot.
std::string text_before_middle_dot(std::string_view text);

// The parts of a code such as "70.1" around its first dot. Without one the whole code is behind it.
std::string_view code_before_dot(std::string_view code);
std::string_view code_after_dot(std::string_view code);

// The digits of a tax id such as "B-12.345.678", at most 16.
std::string digits_of_text(std::string_view text);

} // namespace database
