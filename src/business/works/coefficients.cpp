#include "business/works/coefficients.hpp"

#include "business/amounts.hpp"
#include "business/works/work_magnitudes.hpp"
#include "core/expression/expression.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "core/text/text_printf.hpp"
#include "dictionary/concepts/concept_types.hpp"

#include <algorithm>

namespace business {

using namespace core;

namespace {

Read<double> amount_of_items(Work& work, std::string_view code)
{
    constexpr int phase_amount = 3;
    double total = 0;
    for (int position = 0; position < std::ssize(work.items); ++position) {
        const WorkItem& item = work.items[position];
        if (!item.is_leaf() || str_compare(item.codcoecal, code) != 0)
            continue;
        const Read<double> amount = item_magnitude(work, position, phase_amount);
        if (!amount)
            return Read<double>::failed();
        total += *amount;
    }
    return total;
}

// What formulas know: T is the amount, A to Z are the results of the coefficients so far.
class CoefficientFormulas : public Cexp {
public:
    CoefficientFormulas(const CoefficientSet& set, double base, std::optional<std::string_view> item_code)
        : set_(set)
        , base_(base)
        , item_code_(item_code)
    {
        creates_variables = false;
    }

private:
    static constexpr std::string_view amount = "t";
    static constexpr std::string_view earlier_amount = "ant";

    int resolve_name(std::string_view name) override
    {
        if (str_compare(name, amount, CompareMode::ignore_case) == 0)
            push_double(base_);
        else if (name == "ANT")
            push_double(set_.previous_amount);
        else if (name.size() == 1 && name[0] >= 'A' && name[0] <= 'Z')
            push_double(result_of(name[0] - 'A'));
        else
            return 1;
        return 0;
    }

    int extra_function(std::string_view name, int values) override
    {
        if (name == earlier_amount && values == 0)
            push_double(set_.previous_amount);
        else if (name == amount && values == 0)
            push_double(base_);
        else if (name == amount && values == 1)
            return push_amount_of_items();
        else
            return 1;
        return 0;
    }

    int push_amount_of_items()
    {
        std::string code;
        if (pop_text(code) != 0)
            return -1;
        Read<double> total = item_code_ && str_compare(code, *item_code_) == 0 ? base_ : 0;
        if (set_.work)
            total = amount_of_items(*set_.work, code);
        if (!total)
            return -1;
        push_double(*total);
        return 0;
    }

    double result_of(std::size_t position) const
    {
        return position < set_.entries.size() ? set_.entries[position].base : 0;
    }

    const CoefficientSet& set_;
    double base_;
    std::optional<std::string_view> item_code_;
};

// A code or a name may hold what ends a field of the stored text.
std::string field_text(std::string text)
{
    std::ranges::replace_if(
        text, [](char c) { return c == '|' || c == '\r' || c == '\n'; }, ' ');
    return text;
}

} // namespace

std::vector<CoefficientEntry> read_coefficients(std::string_view text)
{
    std::vector<CoefficientEntry> entries;
    for (const std::string& line : split_lines(text)) {
        std::vector<std::string> fields = split_to_list(line, '|');
        fields.resize(5);
        entries.push_back({fields[0], fields[1], text_to_double_plain(fields[2]), fields[3], fields[4]});
    }
    return entries;
}

std::string coefficients_text(const std::vector<CoefficientEntry>& entries)
{
    std::string text;
    for (const CoefficientEntry& entry : entries)
        if (!entry.code.empty())
            text += text_printf("%s|%s|%s|%s|%s\r\n", field_text(entry.code), field_text(entry.name),
                                double_to_text(entry.value), entry.formula, entry.flags);
    return text;
}

CoefficientSet::CoefficientSet(CompanyDatabase& database, int decimals, Mode mode)
    : database_(database)
    , decimals_(decimals)
    , mode_(mode)
{
}

Status CoefficientSet::read(std::string_view table, int id)
{
    Cvar text;
    Status status = database_.table(table).read_column(id, "coestr", text);
    entries = read_coefficients(text.to_text());
    return status;
}

Read<double> CoefficientSet::apply_coefficients(double base, std::optional<std::string_view> item_code)
{
    if (entries.empty())
        return base;
    if (mode_ == Mode::surcharges)
        return apply_surcharges(base);
    const Read<double> result = apply_formulas(base, item_code);
    bool asks_again = result && is_zero(*result) && !item_code && !is_zero(fallback_amount);
    return asks_again ? apply_formulas(base, "") : result;
}

Read<double> CoefficientSet::apply_formulas(double base, std::optional<std::string_view> item_code)
{
    for (CoefficientEntry& entry : entries)
        entry.base = entry.amount = entry.running_total = 0;
    CoefficientFormulas formulas{*this, base, item_code};
    for (CoefficientEntry& entry : entries) {
        double result = 0;
        if (!entry.formula.empty() && formulas.evaluate_double(entry.formula, result) != 0)
            return Read<double>::failed();
        entry.base = result;
    }
    auto total = std::ranges::find_if(entries.rbegin(), entries.rend(), [](const CoefficientEntry& entry) {
        return entry.flags.find('t') != entry.flags.npos;
    });
    return total == entries.rend() ? entries.back().base : total->base;
}

Read<double> CoefficientSet::apply_surcharges(double base)
{
    double total = base;
    for (CoefficientEntry& entry : entries) {
        const Surcharge* rules = surcharge(entry.code);
        if (!rules)
            return Read<double>::failed();
        entry.base = rules->on_total ? total : base;
        entry.amount = 0;
        if (rules->exists && is_one_of(rules->kind, 0, 1)) {
            double share = round_to_decimals(decimals_, entry.base * entry.value / 100);
            entry.amount = rules->fixed_amount.value_or(share) * (rules->kind == 1 ? -1 : 1);
        }
        entry.running_total = total += entry.amount;
        if (rules->becomes_base)
            base = total;
    }
    return round_to_decimals(decimals_, total);
}

const CoefficientSet::Surcharge* CoefficientSet::surcharge(const std::string& code)
{
    auto known = surcharges_.find(code);
    if (known != surcharges_.end())
        return &known->second;

    constexpr int fixed = 2;
    Cvar id, on_total, becomes_base, kind, value_kind, amount;
    database::Statement query{"select c.ide, r.aplant, r.aplsub, r.cla, r.valdef, r.valcan"
                              " from con c left join rec r on r.ide=c.ide where c.tip=? and c.cod=?",
                              dictionary::type_code::surcharge, code};
    query.add(database_.company_filter("c")).add(" order by c.emp desc");
    if (!code.empty() &&
        database_.query_row(query, {&id, &on_total, &becomes_base, &kind, &value_kind, &amount}) != 0)
        return nullptr;

    Surcharge found{id.to_int() != 0, on_total.to_bool(), becomes_base.to_bool(), kind.to_int(), {}};
    if (value_kind.to_int() == fixed)
        found.fixed_amount = amount.to_double();
    return &surcharges_.emplace(code, found).first->second;
}

} // namespace business
