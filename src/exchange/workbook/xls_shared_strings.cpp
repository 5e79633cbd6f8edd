#include "exchange/workbook/xls_shared_strings.hpp"

#include "core/text/encoding.hpp"

#include <algorithm>

namespace exchange {

namespace {

// How many units of a text fit into a piece, when the two of a rare character stay together.
std::size_t whole_units(std::u16string_view text, std::size_t start, std::size_t room)
{
    bool cuts_a_pair = start + room < text.size() && (text[start + room] & 0xFC00) == 0xDC00;
    return cuts_a_pair ? room - 1 : room;
}

} // namespace

void XlsSharedStrings::add(std::string_view text)
{
    ++uses_;
    if (numbers_.try_emplace(text, static_cast<std::uint32_t>(texts_.size())).second)
        texts_.push_back(text);
}

// Readers expect that a text's head is never torn apart, and that each piece of a text that goes on
// in the next record says anew how wide its characters are.
void XlsSharedStrings::write(XlsRecords& records) const
{
    XlsRecord kind = XlsRecord::shared_strings;
    std::string data;
    auto next_record = [&] {
        records.add(kind, data);
        kind = XlsRecord::continuation;
        data.clear();
    };
    auto room = [&] { return XlsRecords::longest_data - data.size(); };
    constexpr std::size_t head = 3;
    constexpr std::size_t least_room = 12;

    core::append_little_endian(data, uses_);
    core::append_little_endian(data, static_cast<std::uint32_t>(texts_.size()));
    for (std::string_view text : texts_) {
        std::u16string units = core::utf8_to_wide(text);
        bool wide = std::ranges::any_of(units, [](char16_t unit) { return unit > 0xFF; });
        std::string characters = wide ? xls_wide_characters(units) : xls_narrow_characters(units);

        if (head + characters.size() > room() && room() < least_room)
            next_record();
        core::append_little_endian(data, static_cast<std::uint16_t>(units.size()));
        core::append_little_endian(data, std::uint8_t{wide});
        std::size_t written = 0;
        while (true) {
            std::size_t whole_characters = wide ? 2 * whole_units(units, written / 2, room() / 2) : room();
            data.append(characters, written, whole_characters);
            written += whole_characters;
            if (written >= characters.size())
                break;
            next_record();
            core::append_little_endian(data, std::uint8_t{wide});
        }
    }
    next_record();
}

} // namespace exchange
