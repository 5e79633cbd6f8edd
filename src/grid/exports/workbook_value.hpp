#pragma once

#include "grid/cells.hpp"

#include <variant>

namespace grid {

// What a cell's text becomes in a workbook.
struct WorkbookValue {
    std::variant<std::monostate, int, double, std::string> value;
    std::string number_format = {};
    CellAlignment alignment = CellAlignment::by_value;
};

// Numbers with a separator, percentages and dates are recognised. Digits alone stay a text, as most are
// codes, unless the window aligns them as a number.
// A marker at the end, "(#DOUBLE#)", "INT", "FECHA", "PERCENT" or "STRING", overrules that.
WorkbookValue workbook_value(std::string_view text, CellAlignment alignment);

// A value that is a number stays one, whatever it looks like.
WorkbookValue workbook_number(const core::Cvar& number, CellAlignment alignment);

} // namespace grid
