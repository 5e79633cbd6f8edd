#include "business/works/work_magnitudes.hpp"

#include "business/amounts.hpp"
#include "business/works/priced_item.hpp"
#include "core/error_record.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"

#include <algorithm>

namespace business {

using namespace core;

namespace {

struct Magnitude;

// One question, with all that it asks in turn.
struct Question {
    Work& work;
    int argument = 0;
    bool has_failed = false;

    double value(int item, int code);
    double value(int item, const Magnitude& magnitude);
    double own_value(int item, const Magnitude& magnitude);
};

using Item = const PricedItem&;

// A chapter or, as item -1, the whole work.
struct Chapter {
    Question& question;
    const Magnitude& magnitude;
    int item;

    const WorkItem* record() const { return item < 0 ? nullptr : &question.work.items[item]; }
    double value(int code) const { return question.value(item, code); }
    std::vector<int> leaves() const;
};

struct Magnitude {
    int code;
    double (*of_item)(Item item);
    double (*of_chapter)(const Chapter& chapter) = nullptr; // null: 0
};

std::vector<int> Chapter::leaves() const
{
    std::vector<int> found;
    const std::vector<WorkItem>& items = question.work.items;
    for (int position = 0; item < 0 && position < std::ssize(items); ++position)
        if (items[position].is_leaf())
            found.push_back(position);
    if (item >= 0 && !question.work.item_leaf_descendants(item, found)) {
        question.has_failed = true;
        found.clear();
    }
    return found;
}

// Sums. Income counts only in scopes that have any, and never at sale prices.

constexpr int sale_amount = 18;

double sum_over(const Chapter& chapter, const std::vector<int>& items, int decimals = -1)
{
    Question& question = chapter.question;
    bool has_income = question.work.scope.rules().has_income && chapter.magnitude.code != sale_amount;
    double total = 0;
    for (int item : items)
        if (has_income || question.work.items[item].tipcos == 0)
            total += round_to_decimals(decimals, question.value(item, chapter.magnitude));
    return total;
}

double sum(const Chapter& chapter)
{
    return sum_over(chapter, chapter.leaves());
}

double sum_of_amounts(const Chapter& chapter)
{
    return sum_over(chapter, chapter.leaves(), chapter.question.work.deci);
}

double sum_of_income_quantities(const Chapter& chapter)
{
    constexpr int income = 2;
    return chapter.record() && chapter.record()->tipcos == income ? sum(chapter) : 0;
}

// Chapters may have costs of their own.
double sum_with_own(const Chapter& chapter)
{
    Question& question = chapter.question;
    if (chapter.record())
        return sum(chapter) + question.own_value(chapter.item, chapter.magnitude);
    if (!question.work.tipimp)
        return sum(chapter);
    std::vector<int> top;
    for (int position = 0; const WorkItem& item : question.work.items) {
        if (item.tip == 0 && item.padide == 0)
            top.push_back(position);
        ++position;
    }
    return sum_over(chapter, top);
}

constexpr int sale_ratio = 36;

double sum_without_sale_ratio(const Chapter& chapter)
{
    std::vector<int> items = chapter.leaves();
    std::erase_if(items, [&](int item) { return !is_zero(chapter.question.value(item, sale_ratio)); });
    return sum_over(chapter, items);
}

template <int code>
double same_as(const Chapter& chapter)
{
    return chapter.value(code);
}

double own(const Chapter& chapter)
{
    return chapter.record() ? chapter.question.own_value(chapter.item, chapter.magnitude) : 0;
}

double own_or_sum(const Chapter& chapter)
{
    return chapter.record() ? own(chapter) : sum(chapter);
}

double is_counted(const Chapter& chapter)
{
    constexpr int left_out = 22;
    return chapter.record() && chapter.value(left_out) != 0 ? 0 : 1;
}

// Rates: the one that all items have, else what the amounts say. Income has none.

constexpr int phase_amount = 3;

template <typename Counts>
std::optional<double> common_rate(const Chapter& chapter, const std::vector<int>& items, Counts counts)
{
    std::optional<double> common;
    for (int item : items) {
        if (chapter.question.work.items[item].tipcos != 0 || !counts(item))
            continue;
        double rate = chapter.question.value(item, chapter.magnitude);
        if (common && !is_same(*common, rate))
            return {};
        common = common.value_or(rate);
    }
    return common.value_or(0);
}

double quotient(const Chapter& chapter, int dividend, int divisor, double otherwise)
{
    double above = chapter.value(dividend);
    double below = chapter.value(divisor);
    return is_zero(above) || is_zero(below) ? otherwise : round_to_decimals(6, above / below);
}

double average_sale_ratio(const Chapter& chapter)
{
    std::vector<int> items = chapter.leaves();
    if (auto common = common_rate(chapter, items, [](int) { return true; }))
        return *common;
    double total = 0;
    double weighted = 0;
    for (int item : items) {
        if (chapter.question.work.items[item].tipcos != 0)
            continue;
        double amount = chapter.question.value(item, phase_amount);
        total += amount;
        weighted += amount * chapter.question.value(item, chapter.magnitude);
    }
    return round_to_decimals(6, is_zero(total) ? weighted : weighted / total);
}

double average_variation(const Chapter& chapter)
{
    constexpr int varied_amount = 21;
    auto has_amount = [&](int item) { return !is_zero(chapter.question.value(item, phase_amount)); };
    if (auto common = common_rate(chapter, chapter.leaves(), has_amount))
        return *common;
    return quotient(chapter, varied_amount, phase_amount, 1) - 1;
}

double average_share(const Chapter& chapter)
{
    constexpr int shared_quantity = 34;
    constexpr int quantity = 37;
    if (auto common = common_rate(chapter, chapter.leaves(), [](int) { return true; }))
        return *common;
    return quotient(chapter, shared_quantity, quantity, 1);
}

double share_of_quantity(Item i)
{
    return i.as_quantity(i.price.varest * i.price.can);
}

double position_or_row(Item i)
{
    return i.date != 0 ? i.work.scope.position_of(i.price) : i.price.ide;
}

// By their codes, those of an item with a price and how chapters come by theirs.
constexpr Magnitude magnitudes[] = {
    {1, [](Item i) { return i.phase_quantity(); }, is_counted},
    {2, [](Item i) { return i.as_shown(i.price.pre); }, same_as<6>},
    {3, [](Item i) { return i.as_shown(i.phase_amount()); }, sum},
    {4, [](Item i) { return i.earlier_quantity(); }},
    {5, [](Item i) { return i.price.can; }, sum_of_income_quantities},
    {6, [](Item i) { return i.as_shown(i.total_amount()); }, sum},
    {7, [](Item i) { return double(i.price.haymed); }},
    {8, [](Item i) { return planned_part(i.price.planif, i.date).value; }, own},
    {9, [](Item i) { return planned_total(i.price.planif).value; }, own},
    {10, [](Item i) { return double(i.price.haydes); }},
    {11, [](Item i) { return i.unless_left_out(i.price.totinc); }, sum_with_own},
    {12, position_or_row, own},
    {13, [](Item i) { return double(i.price.ide); }, own},
    {14, [](Item i) { return i.charged_phase_amount(); }, sum_of_amounts},
    {15, [](Item i) { return i.charged_total_amount(); }, sum_of_amounts},
    {16, [](Item i) { return i.price.coepas; }, average_sale_ratio},
    {17, [](Item i) { return i.unless_left_out(i.as_price(i.price.coepas * i.price.pre)); }, same_as<18>},
    {18, [](Item i) { return i.amount_at(i.price.coepas * i.price.pre); }, sum},
    {19, [](Item i) { return i.price.varest; }, average_variation},
    {20, [](Item i) { return i.unless_left_out(i.as_price((i.price.varest + 1) * i.price.pre)); },
     same_as<21>},
    {21, [](Item i) { return i.amount_at((i.price.varest + 1) * i.price.pre); }, sum},
    {22, [](Item i) { return double(i.price.tipdes); }, own_or_sum},
    {23, [](Item i) { return i.unless_left_out(i.price.totinc2); }, sum_with_own},
    {24, [](Item i) { return i.expected_total_amount() - i.expected_earlier_amount(); }, sum_of_amounts},
    {25, [](Item i) { return i.expected_total_amount(); }, sum_of_amounts},
    {26, [](Item i) { return i.unless_left_out(i.price.totinc - i.price.anttotinc); }, sum_with_own},
    {27, [](Item i) { return i.expected_earlier_amount(); }, sum_of_amounts},
    {28, [](Item i) { return double(i.price.marseg); }, own},
    {29, [](Item i) { return i.price.canedi; }},
    {30, [](Item i) { return i.price.canedi + i.price.can; }, sum_of_income_quantities},
    {31, [](Item i) { return i.as_shown(i.amount(i.price.pre, i.price.canedi)); }, sum},
    {32, [](Item i) { return i.as_shown(i.amount(i.price.pre, i.price.canedi + i.price.can)); }, sum},
    {33, [](Item i) { return i.price.varest; }, average_share},
    {34, share_of_quantity, sum_without_sale_ratio},
    {35, [](Item i) { return i.as_price(share_of_quantity(i) * i.price.pre); }, sum_without_sale_ratio},
    {36, [](Item i) { return i.price.coepas; }},
    {37, [](Item i) { return i.price.can; }, sum_without_sale_ratio},
};

constexpr int planned_month = 8;
constexpr int planned_whole = 9;
constexpr int position_of_price = 12; // -1: there is none
constexpr int row_of_price = 13;      // which is made when there is none

double Question::value(int item, int code)
{
    auto found = std::ranges::find(magnitudes, code, &Magnitude::code);
    return found == std::end(magnitudes) ? 0 : value(item, *found);
}

double Question::value(int item, const Magnitude& magnitude)
{
    if (item >= 0 && work.items[item].is_leaf())
        return own_value(item, magnitude);
    return magnitude.of_chapter ? magnitude.of_chapter({*this, magnitude, item}) : 0;
}

double Question::own_value(int item, const Magnitude& magnitude)
{
    const WorkItemPrice* price = work.scope.find_price(work.items[item].ide);
    if (!price && magnitude.code == row_of_price) {
        price = work.scope.create_price(work.items[item]);
        has_failed |= !price;
    }
    if (!price)
        return magnitude.code == position_of_price ? -1 : 0;
    return magnitude.of_item({work, work.items[item], *price, argument, has_failed});
}

PartUnit unit_of(const Work& work, int item, int code, int month)
{
    const WorkItemPrice* price = work.scope.find_price(work.items[item].ide);
    if (!price)
        return PartUnit::none;
    return code == planned_month ? planned_part(price->planif, month).unit
                                 : planned_total(price->planif).unit;
}

} // namespace

Read<double> item_magnitude(Work& work, int item, int code, int argument, PartUnit* unit)
{
    if (!work.scope.read_prices())
        return Read<double>::failed();
    if (item >= std::ssize(work.items))
        return 0.0;
    if (is_one_of(code, planned_month, planned_whole)) {
        if (!unit) { // which tells an amount from a share
            error_text("E060912a");
            return Read<double>::failed();
        }
        *unit = item < 0 ? PartUnit::none : unit_of(work, item, code, argument);
    }
    Question question{work, argument};
    double value = question.value(item, code);
    if (question.has_failed)
        return Read<double>::failed();
    return value;
}

} // namespace business
