#pragma once

#include "core/files/little_endian.hpp"

#include <bit>
#include <cstdint>
#include <string>
#include <string_view>

namespace exchange {

enum class XlsRecord : std::uint16_t {
    end_of_part = 0x000A,
    window = 0x003D,
    sheet_window = 0x023E,
    font = 0x0031,
    continuation = 0x003C,
    column_width = 0x007D,
    sheet = 0x0085,
    several_short_numbers = 0x00BD,
    row_block_end = 0x00D7,
    cell_format = 0x00E0,
    merged_cells = 0x00E5,
    shared_strings = 0x00FC,
    shared_string = 0x00FD,
    dimensions = 0x0200,
    blank = 0x0201,
    number = 0x0203,
    row = 0x0208,
    row_block_index = 0x020B,
    short_number = 0x027E,
    style = 0x0293,
    number_format = 0x041E,
    begin_of_part = 0x0809,
};

// The content of a workbook: records one after another, each with its kind, its size and its data.
class XlsRecords {
public:
    static constexpr std::size_t longest_data = 8224; // what is longer goes on in continuations

    // The fields of the data one after another: unsigned numbers of their exact width, floating-point
    // numbers, and bytes.
    template <typename... Fields>
    void add(XlsRecord kind, const Fields&... fields)
    {
        std::size_t start = bytes_.size();
        append(static_cast<std::uint16_t>(kind));
        append(std::uint16_t{0});
        (append(fields), ...);
        close(start);
    }

    // Fills in a position that was not known yet.
    void set(std::size_t position, std::uint32_t value) { core::set_little_endian(bytes_, position, value); }

    std::uint32_t size() const { return static_cast<std::uint32_t>(bytes_.size()); }
    const std::string& bytes() const { return bytes_; }

private:
    void append(std::unsigned_integral auto number) { core::append_little_endian(bytes_, number); }
    void append(double number) { append(std::bit_cast<std::uint64_t>(number)); }
    void append(std::string_view bytes) { bytes_ += bytes; }
    void close(std::size_t start);

    std::string bytes_;
};

// Texts are written in UTF-16 or, where no character needs more than one byte, without the
// upper ones.
std::string xls_wide_characters(std::u16string_view text);
std::string xls_narrow_characters(std::u16string_view text);

} // namespace exchange
