#include "exchange/workbook/xls_formats.hpp"

#include "core/text/encoding.hpp"

#include <algorithm>

namespace exchange {

namespace {

// Every program knows these by their number, and shows some of them, like the dates, in the way of
// its user's country.
struct BuiltInFormat {
    std::uint16_t index;
    std::string_view text;
};

constexpr BuiltInFormat built_in_formats[] = {
    {0, "General"},
    {1, "0"},
    {2, "0.00"},
    {3, "#,##0"},
    {4, "#,##0.00"},
    {5, R"("$"#,##0_);("$"#,##0))"},
    {6, R"("$"#,##0_);[Red]("$"#,##0))"},
    {7, R"("$"#,##0.00_);("$"#,##0.00))"},
    {8, R"("$"#,##0.00_);[Red]("$"#,##0.00))"},
    {9, "0%"},
    {10, "0.00%"},
    {11, "0.00E+00"},
    {12, "# ?/?"},
    {13, R"(# ??/??)"},
    {14, "M/D/YY"},
    {15, "D-MMM-YY"},
    {16, "D-MMM"},
    {17, "MMM-YY"},
    {18, "h:mm AM/PM"},
    {19, "h:mm:ss AM/PM"},
    {20, "h:mm"},
    {21, "h:mm:ss"},
    {22, "M/D/YY h:mm"},
    {37, "_(#,##0_);(#,##0)"},
    {38, "_(#,##0_);[Red](#,##0)"},
    {39, "_(#,##0.00_);(#,##0.00)"},
    {40, "_(#,##0.00_);[Red](#,##0.00)"},
    {41, R"(_(* #,##0_);_(* (#,##0);_(* "-"_);_(@_))"},
    {42, R"(_($* #,##0_);_($* (#,##0);_($* "-"_);_(@_))"},
    {43, R"(_(* #,##0.00_);_(* (#,##0.00);_(* "-"??_);_(@_))"},
    {44, R"(_($* #,##0.00_);_($* (#,##0.00);_($* "-"??_);_(@_))"},
    {45, "mm:ss"},
    {46, "[h]:mm:ss"},
    {47, "mm:ss.0"},
    {48, "##0.0E+0"},
    {49, "@"},
};

constexpr std::uint16_t first_own_format = 164;

template <typename Item, typename Key>
std::uint16_t find_or_add(std::vector<Item>& items, const Key& key)
{
    auto found = std::ranges::find(items, key);
    if (found == items.end())
        found = items.emplace(found, key);
    return static_cast<std::uint16_t>(found - items.begin());
}

// Names have one byte for their length.
std::string font_name(std::string_view name)
{
    std::u16string units = core::utf8_to_wide(name).substr(0, 0xFF);
    std::string bytes;
    core::append_little_endian(bytes, static_cast<std::uint8_t>(units.size()));
    core::append_little_endian(bytes, std::uint8_t{1});
    return bytes + xls_wide_characters(units);
}

} // namespace

std::uint16_t XlsFormatManager::font_index(const XlsFont& font)
{
    std::uint16_t position = find_or_add(fonts_, font);
    return position < 4 ? position : position + 1; // the file format has no font 4
}

std::uint16_t XlsFormatManager::format_index(std::string_view number_format)
{
    for (const auto& [index, text] : built_in_formats) {
        if (text == number_format)
            return index;
    }
    return first_own_format + find_or_add(number_formats_, number_format);
}

std::uint16_t XlsFormatManager::xf_index(const XlsCellFormat& format)
{
    return find_or_add(cell_formats_, format);
}

void XlsFormatManager::write(XlsRecords& records) const
{
    for (const XlsFont& font : fonts_) {
        records.add(XlsRecord::font, font.height, font.options, font.colour, font.weight, font.escapement,
                    font.underline, font.family, font.character_set, std::uint8_t{0}, font_name(font.name));
    }
    std::uint16_t index = first_own_format;
    for (const std::string& text : number_formats_) {
        std::u16string units = core::utf8_to_wide(text);
        records.add(XlsRecord::number_format, index++, static_cast<std::uint16_t>(units.size()),
                    std::uint8_t{1}, xls_wide_characters(units));
    }
    for (std::size_t i = 0; i < cell_formats_.size(); ++i) {
        const XlsCellFormat& format = cell_formats_[i];
        std::uint16_t kind = i < style_formats ? 0xFFF5 : 0x0078; // of a style, or of cells
        records.add(XlsRecord::cell_format, format.font, format.number_format, kind, format.alignment,
                    format.rotation, format.text_properties, std::uint8_t{0}, format.border_lines,
                    format.border_colours_and_pattern, format.fill_colours);
    }
    for (int i = 0; i < 6; ++i)
        records.add(XlsRecord::style, std::uint16_t{0x8000}, std::uint8_t{0}, std::uint8_t{0xFF});
}

} // namespace exchange
