#include "business/amounts.hpp"
#include "business/works/budgets.hpp"
#include "core/dates/date_text.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"

#include <algorithm>

namespace business {

using namespace core;

namespace {

constexpr std::size_t marker_length = 3; // "~D|"

std::string number_text(double number)
{
    return is_zero(number) ? "" : double_to_text(number);
}

std::string number_text(int number)
{
    return number == 0 ? "" : std::to_string(number);
}

std::string date_field(const BudgetLine& line)
{
    return date_to_text(line.fec, "dd/mm/aaaa");
}

void take_date(BudgetLine& line, std::string_view text)
{
    std::vector<int> parts = split_to_ints(text, '/');
    std::ranges::reverse(parts);
    parts.resize(3);
    const int year = parts[0], month = parts[1], day = parts[2];
    if (std::ranges::min(parts) >= 0 && year <= 9999 && month <= 12 && day <= 31)
        line.fec = year * 10000 + month * 100 + day;
}

// "2x1.5F3*A": factor, quantity, fixed measurement and its distribution
std::string yield_field(const BudgetLine& line)
{
    return (line.factip != 0 ? number_text(line.faccan) + "x" : "") + number_text(line.canren) +
           (line.medfij != 0 ? "F" + number_text(line.medfij) : "") +
           (line.medfijdis.empty() ? "" : "*" + line.medfijdis);
}

void take_yield(BudgetLine& line, std::string_view text)
{
    auto cut_behind = [&](char sign) {
        std::size_t position = text.find(sign);
        if (position == text.npos)
            return std::optional<std::string_view>{};
        std::string_view rest = text.substr(position + 1);
        text = text.substr(0, position);
        return std::optional{rest};
    };
    line.medfijdis = cut_behind('*').value_or("");
    if (auto fixed = cut_behind('F')) {
        int measurement = text_to_int_plain(*fixed);
        line.medfij = measurement == 0 ? 1 : measurement;
    }
    if (auto quantity = cut_behind('x')) {
        line.factip = 1;
        line.faccan = text_to_double_plain(text);
        text = *quantity;
    }
    line.canren = text_to_double_plain(text);
}

constexpr int BudgetLine::*characteristics[] = {&BudgetLine::catproide, &BudgetLine::catauxeleide,
                                                &BudgetLine::dogide, &BudgetLine::cnxide};

std::string characteristics_field(const BudgetLine& line)
{
    std::vector<int> ids;
    for (auto member : characteristics)
        ids.push_back(line.*member);
    return std::ranges::count(ids, 0) == std::ssize(ids)
               ? ""
               : text_printf("%d;%d;%d;%d", ids[0], ids[1], ids[2], ids[3]);
}

void take_characteristics(BudgetLine& line, std::string_view text)
{
    std::vector<int> ids = split_to_ints(text, ';');
    ids.resize(std::size(characteristics));
    for (std::size_t i = 0; i < ids.size(); ++i)
        line.*characteristics[i] = ids[i];
}

struct ComposedField {
    std::string (*write)(const BudgetLine& line);
    void (*take)(BudgetLine& line, std::string_view text);
};
using TextField = std::variant<int BudgetLine::*, bool BudgetLine::*, double BudgetLine::*,
                               std::string BudgetLine::*, ComposedField>;

// In their order in a record. Older records end sooner.
constexpr TextField text_fields[] = {
    &BudgetLine::proidecod, &BudgetLine::res,
    &BudgetLine::pre,       &BudgetLine::can,
    &BudgetLine::unimed,    &BudgetLine::ord,
    &BudgetLine::cod2,      ComposedField{date_field, take_date},
    &BudgetLine::tex,       &BudgetLine::com,
    &BudgetLine::natidecod, &BudgetLine::cenidecod,
    &BudgetLine::caaidecod, ComposedField{yield_field, take_yield},
    &BudgetLine::entidecod, &BudgetLine::cla,
    &BudgetLine::natideres, &BudgetLine::niv,
    &BudgetLine::canrenniv, ComposedField{characteristics_field, take_characteristics},
    &BudgetLine::subnatres, &BudgetLine::prvres,
    &BudgetLine::medparide, &BudgetLine::medauxide,
    &BudgetLine::nivpad,    &BudgetLine::coside,
    &BudgetLine::obrprvide, &BudgetLine::divcod,
    &BudgetLine::divcam,    &BudgetLine::divpre,
    &BudgetLine::divcodref, &BudgetLine::divcamref,
    &BudgetLine::divpreref, &BudgetLine::gpcidecod,
    &BudgetLine::gpcideres, &BudgetLine::ide,
};

template <typename... Cases>
struct Match : Cases... {
    using Cases::operator()...;
};
template <typename... Cases>
Match(Cases...) -> Match<Cases...>; // clang asks for it

std::string field_text(const BudgetLine& line, const TextField& field)
{
    return std::visit(Match{[&](std::string BudgetLine::*member) { return line.*member; },
                            [&](const ComposedField& composed) { return composed.write(line); },
                            [&](bool BudgetLine::*member) { return number_text(line.*member ? 1 : 0); },
                            [&](auto member) { return number_text(line.*member); }},
                      field);
}

void take_field(BudgetLine& line, const TextField& field, std::string_view text)
{
    std::visit(Match{[&](std::string BudgetLine::*member) { line.*member = text; },
                     [&](const ComposedField& composed) { composed.take(line, text); },
                     [&](bool BudgetLine::*member) { line.*member = text_to_int_plain(text) != 0; },
                     [&](int BudgetLine::*member) { line.*member = text_to_int_plain(text); },
                     [&](double BudgetLine::*member) { line.*member = text_to_double_plain(text); }},
               field);
}

// Nothing in a record can be quoted: a text that looks like a part of the form would break it.
void add_harmless(std::string& record, std::string_view text)
{
    char before = '\0';
    for (char c : text) {
        if (before == '~' && is_one_of(c, 'D', 'd'))
            record += ' ';
        if (c == '|')
            record += "¦";
        else
            record += c;
        before = c;
    }
}

std::size_t find_record(std::string_view text, std::size_t from)
{
    std::size_t at = text.find('~', from);
    while (at != text.npos && !is_one_of(text.substr(at, marker_length), "~D|", "~d|"))
        at = text.find('~', at + 1);
    return at;
}

} // namespace

std::string lines_to_text(std::span<const BudgetLine> lines)
{
    std::string text;
    for (const BudgetLine& line : lines) {
        text += "~D|";
        for (const TextField& field : text_fields) {
            add_harmless(text, field_text(line, field));
            text += '|';
        }
        text += '\n';
    }
    return text;
}

std::vector<BudgetLine> parse_lines_text(std::string_view text)
{
    std::vector<BudgetLine> lines;
    std::size_t next = 0;
    for (std::size_t begin = find_record(text, 0); begin != text.npos; begin = next) {
        begin += marker_length;
        next = find_record(text, begin);
        std::vector<std::string> fields = split_to_list(text.substr(begin, next - begin), '|');
        if (!fields.empty() && trim_view(fields.back()).empty()) // the end of the line
            fields.pop_back();

        BudgetLine& line = lines.emplace_back();
        for (std::size_t i = 0; i < std::min(fields.size(), std::size(text_fields)); ++i)
            take_field(line, text_fields[i], fields[i]);
        for (auto code :
             {&BudgetLine::divcod, &BudgetLine::divcodref, &BudgetLine::gpcidecod, &BudgetLine::gpcideres})
            line.*code = str_trim(line.*code);
    }
    return lines;
}

} // namespace business
