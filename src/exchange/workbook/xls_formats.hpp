#pragma once

#include "exchange/workbook/xls_records.hpp"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace exchange {

struct XlsFont {
    std::string name = "Arial";
    std::uint16_t height = 200; // in twentieths of a point
    std::uint16_t weight = 400; // 700 is bold
    std::uint16_t options = 0;
    std::uint16_t colour = 0x7FFF; // the one of window texts
    std::uint16_t escapement = 0;
    std::uint8_t underline = 0;
    std::uint8_t family = 0;
    std::uint8_t character_set = 0;

    bool operator==(const XlsFont&) const = default;
};

// How a cell looks, in the words of the file format.
struct XlsCellFormat {
    std::uint16_t font = 0;          // from `font_index`
    std::uint16_t number_format = 0; // from `format_index`
    // 1 left, 2 centred, 3 right; + 8 wraps; + 0x10 vertically centred, + 0x20 at the bottom.
    std::uint8_t alignment = 0x20;
    std::uint8_t rotation = 0;
    std::uint8_t text_properties = 0;             // indent, shrinking and direction
    std::uint32_t border_lines = 0;               // and the colours of the left and right ones
    std::uint32_t border_colours_and_pattern = 0; // the fill pattern from bit 26 on
    std::uint16_t fill_colours = 0x20C0;          // pattern colour, and from bit 7 on the background

    bool operator==(const XlsCellFormat&) const = default;
};

// The fonts, number formats and cell formats of a workbook. Asking for one finds the equal one or
// adds it, so that any number of cells share a few.
class XlsFormatManager {
public:
    std::uint16_t font_index(const XlsFont& font);
    std::uint16_t format_index(std::string_view number_format); // "#,##0.00"
    std::uint16_t xf_index(const XlsCellFormat& format);        // for `XlsCell::format`

    void write(XlsRecords& records) const;

private:
    static constexpr std::size_t style_formats = 21; // formats of styles, ahead of those of cells

    std::vector<XlsFont> fonts_ = std::vector<XlsFont>(1);
    std::vector<std::string> number_formats_; // those that are not built in
    std::vector<XlsCellFormat> cell_formats_ = std::vector<XlsCellFormat>(style_formats);
};

} // namespace exchange
