/*
 * Answers one numbered question about an item, a chapter or the whole work, such as its quantity,
 * amount, ratio or incurred cost. A table gives each code two rules: one computes the value of an
 * item from its price row, the other gets that of a chapter, mostly by asking the same question of
 * the leaves below it. The rules call back into the same Question, so one may build on another
 * code, and the work, the argument and the failure flag are shared by the whole chain. Prices must
 * be read before any rule runs, which the entry point at the end sees to.
 */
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

// The numbers are those that callers use.
enum Code {
    // Each name takes the number after the one before, so planned_month is 8. A new code belongs
    // at the end, as one in the middle would shift all that follow.
    phase_quantity = 1,
    unit_price,
    phase_amount,
    earlier_quantity,
    total_quantity,
    total_amount,
    has_measurements,
    planned_month, // the argument is its number
    planned_whole,
    has_breakdown,
    incurred,
    position_of_price, // -1: there is none
    row_of_price,      // which is made when there is none
    charged_phase_amount,
    charged_total_amount,
    sale_ratio, // from cost to sale
    sale_price,
    sale_amount,
    variation,
    varied_price,
    varied_amount,
    left_out, // of the scope
    second_incurred,
    expected_phase_amount,
    expected_total_amount,
    phase_incurred,
    expected_earlier_amount,
    mark,
    edited_quantity, // beside the measured one
    quantity_with_edited,
    edited_amount,
    amount_with_edited,
    share,
    shared_quantity,
    shared_amount,
    item_sale_ratio, // chapters have none
    summed_quantity,
};

struct Magnitude;

// One question, with all that it asks in turn.
struct Question {
    Work& work;
    int argument = 0;
    // Rules return bare numbers, so a failure deep inside a sum is noted here, and item_magnitude
    // then discards the result.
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

    // Null for the whole work. Rules must check it before they call own_value, which uses the item
    // as an index.
    const WorkItem* record() const { return item < 0 ? nullptr : &question.work.items[item]; }
    double value(int code) const { return question.value(item, code); }
    std::vector<int> leaves() const;
};

// The rule for items gets a price that exists; own_value deals with a missing one beforehand.
struct Magnitude {
    int code;
    double (*of_item)(Item item);
    double (*of_chapter)(const Chapter& chapter) = nullptr; // null: 0
};

// For the whole work the list is scanned instead of the tree, so a leaf whose chapter was not
// loaded still counts there. A chapter whose walk fails yields no leaves and sets the flag, so
// that a partial sum is not taken for a result.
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

double sum_over(const Chapter& chapter, const std::vector<int>& items, int decimals = -1)
{
    // Where income does not count, every kind other than 0 is passed over, not just 1 and 2.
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

// Each amount is rounded before it is added, so the total agrees with the rounded parts. With deci
// 2, two amounts of 0.004 give 0, not 0.01.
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
    // A chapter adds the value in its own price row to that of its leaves.
    if (chapter.record())
        return sum(chapter) + question.own_value(chapter.item, chapter.magnitude);
    // Without costs charged to chapters, the leaves are all there is to add. With them, the top
    // chapters are summed instead, and each comes back to this function with a record and so
    // brings its own cost along.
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

// A leaf with a sale ratio is dropped. shared_quantity and summed_quantity both use this rule, so
// their quotient in average_share compares the same items.
double sum_without_sale_ratio(const Chapter& chapter)
{
    std::vector<int> items = chapter.leaves();
    std::erase_if(items, [&](int item) { return !is_zero(chapter.question.value(item, item_sale_ratio)); });
    return sum_over(chapter, items);
}

// The code must be that of another magnitude whose rule does not lead back here, as nothing would
// end the round.
template <Code code>
double same_as(const Chapter& chapter)
{
    return chapter.value(code);
}

double own(const Chapter& chapter)
{
    return chapter.record() ? chapter.question.own_value(chapter.item, chapter.magnitude) : 0;
}

// For left_out: a chapter tells its own mark, the whole work the sum of its leaves' marks.
double own_or_sum(const Chapter& chapter)
{
    return chapter.record() ? own(chapter) : sum(chapter);
}

// A chapter counts as one unit, so its quantity is 1 and its unit price is its total amount. One
// that is left out has quantity 0; the whole work has 1.
double is_counted(const Chapter& chapter)
{
    return chapter.record() && chapter.value(left_out) != 0 ? 0 : 1;
}

// Rates: the one that all items have, else what the amounts say. Income has none.

template <typename Counts>
std::optional<double> common_rate(const Chapter& chapter, const std::vector<int>& items, Counts counts)
{
    // No value means that the rates differ and the caller must work one out from amounts. If no
    // item counts, the answer is 0, not a missing value.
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

// The fallback is returned when either side is 0, the dividend included.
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
    // Weighted by phase amount: 100 at 1.2 and 300 at 1.4 give (120 + 420) / 400 = 1.35.
    double total = 0;
    double weighted = 0;
    for (int item : items) {
        if (chapter.question.work.items[item].tipcos != 0)
            continue;
        double amount = chapter.question.value(item, phase_amount);
        total += amount;
        weighted += amount * chapter.question.value(item, chapter.magnitude);
    }
    // With a total of 0 there is nothing to divide by, so the weighted sum stands as it is.
    return round_to_decimals(6, is_zero(total) ? weighted : weighted / total);
}

double average_variation(const Chapter& chapter)
{
    // Items without a phase amount do not affect the result, so their differing variations must
    // not prevent a common one.
    auto has_amount = [&](int item) { return !is_zero(chapter.question.value(item, phase_amount)); };
    if (auto common = common_rate(chapter, chapter.leaves(), has_amount))
        return *common;
    // A varied amount of 500 over a phase amount of 400 is 1.25, a variation of 0.25. The fallback
    // of 1 turns into no variation.
    return quotient(chapter, varied_amount, phase_amount, 1) - 1;
}

double average_share(const Chapter& chapter)
{
    if (auto common = common_rate(chapter, chapter.leaves(), [](int) { return true; }))
        return *common;
    // A shared quantity of 30 out of 120 gives 0.25; if either is 0, the share is taken as whole.
    return quotient(chapter, shared_quantity, summed_quantity, 1);
}

// varest is read as a share here, whereas the varied magnitudes add it to 1. A varest of 0.25 on a
// quantity of 40 gives 10 before as_quantity.
double share_of_quantity(Item i)
{
    return i.as_quantity(i.price.varest * i.price.can);
}

// The argument of the question decides: 0 asks for the id of the price row, anything else for its
// position in the scope.
double position_or_row(Item i)
{
    return i.date != 0 ? i.work.scope.position_of(i.price) : i.price.ide;
}

// By their codes, those of an item with a price and how chapters come by theirs.
constexpr Magnitude magnitudes[] = {
    {phase_quantity, [](Item i) { return i.phase_quantity(); }, is_counted},
    {unit_price, [](Item i) { return i.as_shown(i.price.pre); }, same_as<total_amount>},
    {phase_amount, [](Item i) { return i.as_shown(i.phase_amount()); }, sum},
    {earlier_quantity, [](Item i) { return i.earlier_quantity(); }},
    {total_quantity, [](Item i) { return i.price.can; }, sum_of_income_quantities},
    {total_amount, [](Item i) { return i.as_shown(i.total_amount()); }, sum},
    {has_measurements, [](Item i) { return double(i.price.haymed); }},
    {planned_month, [](Item i) { return planned_part(i.price.planif, i.date).value; }, own},
    {planned_whole, [](Item i) { return planned_total(i.price.planif).value; }, own},
    {has_breakdown, [](Item i) { return double(i.price.haydes); }},
    {incurred, [](Item i) { return i.unless_left_out(i.price.totinc); }, sum_with_own},
    {position_of_price, position_or_row, own},
    {row_of_price, [](Item i) { return double(i.price.ide); }, own},
    {charged_phase_amount, [](Item i) { return i.charged_phase_amount(); }, sum_of_amounts},
    {charged_total_amount, [](Item i) { return i.charged_total_amount(); }, sum_of_amounts},
    {sale_ratio, [](Item i) { return i.price.coepas; }, average_sale_ratio},
    {sale_price, [](Item i) { return i.unless_left_out(i.as_price(i.price.coepas * i.price.pre)); },
     same_as<sale_amount>},
    {sale_amount, [](Item i) { return i.amount_at(i.price.coepas * i.price.pre); }, sum},
    {variation, [](Item i) { return i.price.varest; }, average_variation},
    {varied_price, [](Item i) { return i.unless_left_out(i.as_price((i.price.varest + 1) * i.price.pre)); },
     same_as<varied_amount>},
    {varied_amount, [](Item i) { return i.amount_at((i.price.varest + 1) * i.price.pre); }, sum},
    {left_out, [](Item i) { return double(i.price.tipdes); }, own_or_sum},
    {second_incurred, [](Item i) { return i.unless_left_out(i.price.totinc2); }, sum_with_own},
    {expected_phase_amount, [](Item i) { return i.expected_total_amount() - i.expected_earlier_amount(); },
     sum_of_amounts},
    {expected_total_amount, [](Item i) { return i.expected_total_amount(); }, sum_of_amounts},
    {phase_incurred, [](Item i) { return i.unless_left_out(i.price.totinc - i.price.anttotinc); },
     sum_with_own},
    {expected_earlier_amount, [](Item i) { return i.expected_earlier_amount(); }, sum_of_amounts},
    {mark, [](Item i) { return double(i.price.marseg); }, own},
    {edited_quantity, [](Item i) { return i.price.canedi; }},
    {quantity_with_edited, [](Item i) { return i.price.canedi + i.price.can; }, sum_of_income_quantities},
    {edited_amount, [](Item i) { return i.as_shown(i.amount(i.price.pre, i.price.canedi)); }, sum},
    {amount_with_edited,
     [](Item i) { return i.as_shown(i.amount(i.price.pre, i.price.canedi + i.price.can)); }, sum},
    {share, [](Item i) { return i.price.varest; }, average_share},
    {shared_quantity, share_of_quantity, sum_without_sale_ratio},
    {shared_amount, [](Item i) { return i.as_price(share_of_quantity(i) * i.price.pre); },
     sum_without_sale_ratio},
    {item_sale_ratio, [](Item i) { return i.price.coepas; }},
    {summed_quantity, [](Item i) { return i.price.can; }, sum_without_sale_ratio},
};

// A code that the table lacks gives 0 and is not a failure. The search goes by code, so the order
// of the table does not matter.
double Question::value(int item, int code)
{
    auto found = std::ranges::find(magnitudes, code, &Magnitude::code);
    return found == std::end(magnitudes) ? 0 : value(item, *found);
}

// Anything that is not a leaf, item -1 included, goes by the chapter's rule. The bound is checked
// first because -1 is no index.
double Question::value(int item, const Magnitude& magnitude)
{
    if (item >= 0 && work.items[item].is_leaf())
        return own_value(item, magnitude);
    return magnitude.of_chapter ? magnitude.of_chapter({*this, magnitude, item}) : 0;
}

// Also serves chapters, for the value in their own price row, so the item must be a real position.
double Question::own_value(int item, const Magnitude& magnitude)
{
    const WorkItemPrice* price = work.scope.find_price(work.items[item].ide);
    // The one question that changes data: asking for the row makes it. If that fails, the flag is
    // set and the value falls to 0 below.
    if (!price && magnitude.code == row_of_price) {
        price = work.scope.create_price(work.items[item]);
        has_failed |= !price;
    }
    if (!price)
        return magnitude.code == position_of_price ? -1 : 0;
    return magnitude.of_item({work, work.items[item], *price, argument, has_failed});
}

// Looks only at the item's own price row, for chapters too, as their planned values come from
// there and not from their leaves.
PartUnit unit_of(const Work& work, int item, int code, int month)
{
    const WorkItemPrice* price = work.scope.find_price(work.items[item].ide);
    if (!price)
        return PartUnit::none;
    return code == planned_month ? planned_part(price->planif, month).unit
                                 : planned_total(price->planif).unit;
}

} // namespace

// Item -1 asks for the whole work. The unit is written only for the two planned codes, and stays
// untouched when the item is past the end.
Read<double> item_magnitude(Work& work, int item, int code, int argument, PartUnit* unit)
{
    // Must come before any value is asked, since find_price looks in the prices that the scope
    // holds.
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
