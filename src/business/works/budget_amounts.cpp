#include "business/amounts.hpp"
#include "business/works/budgets.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "dictionary/concepts/concept_lookup.hpp"
#include "dictionary/concepts/concept_types.hpp"

#include <algorithm>

namespace business {

using namespace core;

namespace {

// Prices that are added up. The currency stays while all of them have the same.
class PriceSum {
public:
    void add(const BudgetPrice& part)
    {
        if (!has_parts_) {
            sum_.currency = part.currency;
            sum_.rate = part.rate;
        }
        is_mixed_ = is_mixed_ || part.currency != sum_.currency;
        has_parts_ = true;
        sum_.value += part.value;
        sum_.currency_value += part.currency_value;
    }

    BudgetPrice result() const
    {
        bool has_currency = !is_mixed_ && !sum_.currency.empty() && !is_zero(sum_.currency_value);
        return has_currency ? sum_ : BudgetPrice{.value = sum_.value};
    }

private:
    BudgetPrice sum_;
    bool has_parts_ = false;
    bool is_mixed_ = false;
};

BudgetPrice times(BudgetPrice price, double factor)
{
    price.value *= factor;
    price.currency_value *= factor;
    return price;
}

// Of a line, for each unit of what is above it.
double own_quantity(const BudgetLine& line, int decimals)
{
    const double quantity = round_to_decimals(decimals, line.canren);
    return line.factip != 0 ? quantity * line.faccan : quantity;
}

// Lines side by side below another one.
struct LineGroup {
    int level;
    std::size_t first;
    PriceSum sum = {};
};

} // namespace

Status Budget::product_class(const BudgetLine& line, int& product_class)
{
    product_class = line.cla;
    Read<int> product = line.proide;
    if (*product == 0 && line.proidecod.find('%') != std::string::npos)
        product_class = auxiliary_class;
    if (product_class != 0)
        return Status::done;
    if (*product == 0)
        product = dictionary::find_concept_by_code(database_, line.proidecod, dictionary::type_code::product);
    Cvar found;
    if (!product || !cache_.lookup("pro", "cla", *product, found))
        return Status::failed;
    product_class = found.to_int();
    return Status::done;
}

double Budget::line_amount(const BudgetLine& line) const
{
    return round_to_decimals(decimals_.amount, round_to_decimals(amount_price_decimals_, line.pre) *
                                                   round_to_decimals(decimals_.quantity, line.can));
}

BudgetPrice Budget::yield_amount(const BudgetLine& line, Levels levels) const
{
    double quantity = own_quantity(line, decimals_.rounding);
    if (levels == Levels::all && !line.canrenniv.empty())
        for (const std::string& factor : split_to_list(line.canrenniv, '*'))
            quantity *= text_to_double_plain(factor);
    double value = round_to_decimals(amount_price_decimals_, line.pre) * quantity;
    return {round_to_decimals(decimals_.price, value), line.divcod, line.divcam, line.divpre * quantity};
}

// An auxiliary means costs a share of the lines in its group: of all before it, or, called "MO%", of
// those whose products begin with MO. A line with others below it counts what these come to.
Status Budget::price_auxiliaries(bool& has_auxiliaries)
{
    has_auxiliaries = false;
    std::vector<LineGroup> groups;
    std::vector<BudgetPrice> amounts(lines.size());
    for (std::size_t i = 0; i < lines.size(); ++i) {
        BudgetLine& line = lines[i];
        while (groups.size() > 1 && groups.back().level > line.niv) {
            const std::size_t above = groups.back().first - 1;
            BudgetPrice price = groups.back().sum.result();
            price.value = round_to_decimals(decimals_.price, price.value);
            amounts[above] = times(price, own_quantity(lines[above], decimals_.rounding));
            groups.pop_back();
            groups.back().sum.add(amounts[above]);
        }
        if (groups.empty() || groups.back().level < line.niv)
            groups.push_back({line.niv, i});

        LineGroup& group = groups.back();
        int type = 0;
        if (!product_class(line, type))
            return Status::failed;
        if (type == auxiliary_class) {
            has_auxiliaries = true;
            PriceSum sum = group.sum;
            std::size_t sign = line.proidecod.find('%');
            if (sign != std::string::npos && sign != 0) {
                sum = {};
                for (std::size_t other = group.first; other < i; ++other)
                    if (lines[other].niv == group.level &&
                        lines[other].proidecod.starts_with(line.proidecod.substr(0, sign)))
                        sum.add(amounts[other]);
            }
            BudgetPrice price = sum.result();
            price.value = round_to_decimals(decimals_.price, price.value);
            if ((!is_same(price.value, line.pre) || price.currency != line.divcod) &&
                !set_price(line, price, Auxiliaries::allow))
                return Status::failed;
        }
        if (!line_has_children(i)) {
            amounts[i] = yield_amount(line, Levels::own);
            group.sum.add(amounts[i]);
        }
    }
    return Status::done;
}

Status Budget::compute_amounts(BudgetPrice& price, double percentage, double quantity)
{
    bool has_auxiliaries = false;
    if (!store_change([&] { return price_auxiliaries(has_auxiliaries); }))
        return Status::failed;
    PriceSum sum;
    for (const BudgetLine& line : lines)
        if (!line.nivpad)
            sum.add(yield_amount(line, Levels::all));
    price = times(sum.result(), is_zero(percentage) ? 1 : 1 + percentage / 100);
    price.value = round_to_decimals(decimals_.price, price.value);
    if (!is_zero(percentage) || is_zero(quantity) || has_auxiliaries)
        return Status::done;
    price.value = 0;
    for (const BudgetLine& line : lines)
        price.value += line_amount(line) / quantity;
    return Status::done;
}

} // namespace business
