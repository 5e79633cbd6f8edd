#pragma once

#include <initializer_list>
#include <string_view>

namespace upgrade {

class Upgrade;

// Tables keep an account in parts: bank, branch, control digits and number. Writes it as one text too,
// "0049 1234 06 2110352612".
void write_bank_texts(Upgrade& upgrade, std::initializer_list<std::string_view> tables);

} // namespace upgrade
