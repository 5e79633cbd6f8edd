#include "grid/rules/text_kind.hpp"

#include "core/dates/date_text.hpp"
#include "core/text/characters.hpp"
#include "core/text/collation.hpp"
#include "core/text/number_separators.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"

#include <algorithm>
#include <array>
#include <optional>

namespace grid {

namespace {

bool may_stand_in_number(char c)
{
    return (c >= '0' && c <= '9') || std::string_view{" ().,%~\t"}.find(c) != std::string_view::npos ||
           core::number_separators.thousands.find(c) != std::string::npos;
}

constexpr std::size_t most_digits = 15; // that a number keeps apart

bool is_count(std::string_view text)
{
    return text.size() <= most_digits && core::str_is_digits(text);
}

// Groups of three digits behind the first.
bool is_grouped(std::string_view whole)
{
    constexpr std::size_t group = 3;
    const std::string& separator = core::number_separators.thousands;
    while (whole.size() > group) {
        const std::size_t last = whole.size() - group;
        if (!core::str_is_digits(whole.substr(last)) || !whole.substr(0, last).ends_with(separator))
            return false;
        whole = whole.substr(0, last - separator.size());
    }
    return core::str_is_digits(whole) && whole.front() != '0';
}

// Of a text of digits and what may stand among them: "-1.250,50", "(12)", "5 %", or "-" for nothing.
bool is_shown_as_number(std::string_view text)
{
    text.remove_prefix(std::min(text.find_first_not_of("-(~ \t"), text.size()));
    text = text.substr(0, text.find_last_not_of(")%~ \t") + 1);
    const std::size_t decimal = std::min(text.find(core::number_separators.decimal), text.size());
    const std::string_view whole = text.substr(0, decimal);
    if (text.find_first_not_of("0123456789", decimal + 1) != text.npos)
        return false;
    if (core::str_is_digits(whole))
        return whole == "0" || (whole.front() != '0' && whole.size() <= most_digits);
    return whole.empty() || is_grouped(whole);
}

std::optional<double> hours_of(std::string_view text)
{
    text = core::trim_view(text);
    const bool is_negative = text.starts_with('-');
    const std::vector<std::string> parts = core::split_to_list(text.substr(is_negative ? 1 : 0), ':');
    if (parts.size() < 2 || parts.size() > 3)
        return {};
    double hours = 0, unit = 1;
    for (const std::string& part : parts) {
        const bool is_first = &part == &parts.front();
        if (part.empty() || !core::str_is_digits(part) || (!is_first && (part.size() != 2 || part > "59")))
            return {};
        hours += core::text_to_int_plain(part) * unit;
        unit /= 60;
    }
    return is_negative ? -hours : hours;
}

// Of "28/09/2017 15:26", or of the day alone. 0 is none.
double moment_of(std::string_view text)
{
    text = core::trim_view(text);
    const std::size_t blank = std::min(text.find(' '), text.size());
    const std::string_view day = text.substr(0, blank), time = text.substr(blank);
    if (day.find('/') == day.npos || day.find_first_not_of("0123456789/") != day.npos)
        return 0;
    const std::optional<double> hours = time.empty() ? 0 : hours_of(time);
    const int date = core::date_parse(day);
    return date != 0 && hours && *hours >= 0 && *hours < 24 ? date + *hours / 24 : 0;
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

TextKind text_kind(std::string_view text, CellAlignment alignment)
{
    using enum TextKind;
    text = before_icon(text);
    bool has_slash = false, has_colon = false;
    for (char c : text.substr(text.starts_with('-') ? 1 : 0)) {
        has_slash |= c == '/';
        has_colon |= c == ':';
        if (c != '/' && c != ':' && !may_stand_in_number(c))
            return word;
    }
    if (has_colon)
        return has_slash ? moment_of(text) != 0 ? moment : word : hours_of(text) ? hours : word;
    if (has_slash)
        return core::date_text_is_valid(text) ? date : word;
    if (!is_shown_as_number(text))
        return code;
    const bool is_set_as_text = core::is_one_of(alignment, CellAlignment::left, CellAlignment::centre);
    return text.empty() || (is_set_as_text && text.find('%') == text.npos) ? word : number;
}

TextKind ColumnKind::add(const Cell& cell, std::string_view text)
{
    if (cell.is_typed_number())
        return TextKind::number;
    const TextKind kind = text_kind(text, cell.alignment);
    if (!text.empty())
        held_ |= 1 << static_cast<int>(kind);
    if (core::is_one_of(kind, TextKind::number, TextKind::code))
        is_numbering_ = is_numbering_ && is_count(before_icon(text));
    return kind;
}

TextKind ColumnKind::comparison() const
{
    using enum TextKind;
    if (holds(moment))
        return moment;
    if (holds(word) || (holds(code) && !is_numbering_))
        return word;
    if (holds(date) && (holds(number) || holds(code) || holds(hours)))
        return word;
    return holds(date) ? date : holds(hours) ? hours : number; // "9" among hours is 9:00
}

bool has_decimals(std::string_view text)
{
    return text.find(core::number_separators.decimal) != text.npos;
}

double magnitude(std::string_view text, TextKind comparison)
{
    text = before_icon(text);
    switch (comparison) {
    case TextKind::date:
        return core::date_parse(text);
    case TextKind::hours:
        return hours_of(text).value_or(core::text_to_double(text));
    case TextKind::moment:
        return moment_of(text);
    default:
        return core::text_to_double(text);
    }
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
