/*
 * Completes records once their data is in place, and turns UTF-16 units into the bytes that
 * records hold.
 */
#include "exchange/workbook/xls_records.hpp"

namespace exchange {

// The size field lies just before the data. With 10000 bytes, the record keeps 8224 and a
// continuation header is inserted before the other 1776.
void XlsRecords::close(std::size_t start)
{
    std::size_t data = start + 4;
    for (; bytes_.size() - data > longest_data; data += longest_data + 4) {
        core::set_little_endian(bytes_, data - 2, static_cast<std::uint16_t>(longest_data));
        std::string header;
        core::append_little_endian(header, static_cast<std::uint16_t>(XlsRecord::continuation));
        bytes_.insert(data + longest_data, header + std::string(2, '\0'));
    }
    core::set_little_endian(bytes_, data - 2, static_cast<std::uint16_t>(bytes_.size() - data));
}

std::string xls_wide_characters(std::u16string_view text)
{
    std::string bytes;
    bytes.reserve(2 * text.size());
    for (char16_t unit : text)
        core::append_little_endian(bytes, static_cast<std::uint16_t>(unit));
    return bytes;
}

// Keeps the low byte of each unit, so callers must rule out units above 0xFF.
std::string xls_narrow_characters(std::u16string_view text)
{
    return {text.begin(), text.end()};
}

} // namespace exchange
