/*
 * Opens a part of the workbook's records and writes a whole worksheet as one.
 */
#pragma once

#include "exchange/workbook/xls_records.hpp"
#include "exchange/workbook/xls_shared_strings.hpp"
#include "exchange/workbook/xls_workbook.hpp"

namespace exchange {

enum class XlsPart : std::uint16_t { workbook = 0x05, sheet = 0x10 };

void xls_begin_part(XlsRecords& records, XlsPart part);

// The sheet needs at least one row, and its non-empty texts must already be in `strings`.
void xls_write_sheet(XlsRecords& records, const XlsWorksheet& sheet, const XlsSharedStrings& strings,
                     bool selected);

} // namespace exchange
