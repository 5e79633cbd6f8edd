#include "grid/rules/text_kind.hpp"

#include "core/dates/date_text.hpp"
#include "core/text/characters.hpp"
#include "core/text/collation.hpp"
#include "core/text/number_separators.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"

#include <algorithm>
#include <array>

namespace grid {

namespace {

bool may_stand_in_number(char c)
{
    return (c >= '0' && c <= '9') || std::string_view{" ().,%~\t"}.find(c) != std::string_view::npos ||
           core::number_separators.thousands.find(c) != std::string::npos;
}

TextKind kind_by_characters(std::string_view text, TextKind kind)
{
    for (char c : text.substr(text.starts_with('-') ? 1 : 0)) {
        if (c == '/')
            kind = TextKind::date;
        else if (c == ':' && kind != TextKind::number)
            kind = TextKind::date_and_time;
        else if (!may_stand_in_number(c))
            return TextKind::text;
    }
    return kind;
}

bool is_number(std::string_view text, CellAlignment alignment)
{
    if (alignment == CellAlignment::by_value)
        return std::ranges::count(text, core::number_separators.decimal) <= 1;
    return alignment == CellAlignment::right || text.find('%') != text.npos;
}

char32_t folded_character(char32_t character)
{
    if (character < 0x80)
        return character >= 'A' && character <= 'Z' ? character + ('a' - 'A') : character;
    return core::lower_character(core::base_character(character));
}

int weight_of(char32_t character)
{
    return core::character_weight(folded_character(character), core::CompareMode::exact);
}

std::array<char, 0x80> ascii_weights()
{
    std::array<char, 0x80> weights;
    for (char32_t character = 0; character < weights.size(); ++character)
        weights[character] = static_cast<char>(weight_of(character));
    return weights;
}

} // namespace

TextKind text_kind(std::string_view text, TextKind so_far, CellAlignment alignment)
{
    if (so_far >= TextKind::text || text.empty())
        return so_far;
    text = before_icon(text);
    if (text.empty())
        return TextKind::text;
    TextKind kind = kind_by_characters(text, so_far);
    if (kind == TextKind::number && !is_number(text, alignment))
        return TextKind::text;
    if (kind == TextKind::date && !core::date_text_is_valid(text))
        return TextKind::text;
    return kind;
}

double magnitude(std::string_view text, TextKind kind)
{
    text = before_icon(text);
    if (kind == TextKind::number)
        return core::text_to_double(text);
    if (kind == TextKind::date)
        return core::date_parse(text);
    constexpr double times_in_a_day = 1'000'000;
    auto [date, time] = core::datetime_text_split(text);
    return (date != 0 ? date : core::date_parse(text)) * times_in_a_day + time;
}

std::string folded(std::string_view text)
{
    std::string result;
    for (std::size_t position = 0; position < text.size();)
        core::append_character(result, folded_character(core::next_character(text, position)));
    return result;
}

std::string collation_key(std::string_view text)
{
    static const std::array<char, 0x80> ascii = ascii_weights();
    constexpr int long_weight = 0xFF; // three more bytes follow
    std::string key;
    key.reserve(text.size());
    for (std::size_t position = 0; position < text.size();) {
        char32_t character = core::next_character(text, position);
        if (character < ascii.size()) {
            key += ascii[character];
            continue;
        }
        int weight = weight_of(character);
        key += static_cast<char>(std::min(weight, long_weight));
        for (int shift = 16; weight >= long_weight && shift >= 0; shift -= 8)
            key += static_cast<char>(weight >> shift);
    }
    return key;
}

} // namespace grid
