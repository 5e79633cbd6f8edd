/*
 * Works out what an item comes to in total, in earlier phases and in the current one, and then
 * what is charged or expected of it. Plain amounts come from prices and quantities; charged ones
 * are the certified figures or add the coefficients, and expected ones also take the percentage of
 * the contract file's situation. The methods are const but still write through references: a
 * failed read raises has_failed, and as_shown marks the work.
 */
#include "business/works/priced_item.hpp"

#include "business/amounts.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/text/text_printf.hpp"

namespace business {

using namespace core;

double PricedItem::as_price(double value) const
{
    return round_to_decimals(work.price_decimals(), value);
}

double PricedItem::as_quantity(double value) const
{
    return round_to_decimals(work.decc, value);
}

double PricedItem::rounded_amount(double unit_price, double quantity) const
{
    // Both factors are rounded before the product. With two decimals throughout, 2.346 * 3 gives
    // 2.35 * 3 = 7.05, not 7.04.
    return round_to_decimals(work.deci, as_price(unit_price) * as_quantity(quantity));
}

double PricedItem::amount(double unit_price, double quantity) const
{
    // These kinds multiply the factors unrounded and round only the result.
    bool is_exact = is_one_of(item.tipcos, 2, 3);
    return unless_left_out(is_exact ? round_to_decimals(work.deci, unit_price * quantity)
                                    : rounded_amount(unit_price, quantity));
}

double PricedItem::amount_at(double other_price) const
{
    return item.tipcos == 2 ? phase_amount() : unless_left_out(rounded_amount(other_price, price.can));
}

double PricedItem::phase_quantity() const
{
    // With 10 in all and 6 earlier, and no canedi or antcanedi, the phase has 4.
    return work.scope.phase() > 0 ? price.canedi + price.can - earlier_quantity() : price.can;
}

double PricedItem::phase_amount() const
{
    // A difference, not a product, so a new price also corrects what was done before: 10 at 5 less
    // 6 at 4 gives 50 - 24 = 26.
    return total_amount() - amount(price.antpre, earlier_quantity() - price.canedi);
}

bool PricedItem::is_certified() const
{
    return work.scope.rules().is_certified && !is_zero(phase_amount()) && !is_zero(price.impcoe);
}

double PricedItem::with_coefficients(double value) const
{
    // Kinds 1 and 3 take coefficients only if modoob is set, kind 2 never does.
    bool has_them = item.tipcos == 0 || (work.modoob && is_one_of(item.tipcos, 1, 3));
    return has_them && !is_zero(value) && work.scope.rules().has_coefficients
               ? with_coefficients(value, work.deci)
               : value;
}

double PricedItem::with_coefficients(double value, int decimals) const
{
    const Read<double> result = work.apply_item_coefficients(item, value, decimals);
    has_failed |= !result;
    return result ? *result : 0;
}

double PricedItem::as_shown(double value) const
{
    if (work.item_coefficients == Work::ItemCoefficients::off || item.tipcos != 0 || is_zero(value) ||
        !work.scope.rules().has_coefficients)
        return value;
    double shown = as_price(with_coefficients(value, -1));
    // The work is marked only when the coefficients really change a shown value.
    if (!is_same(shown, value))
        work.item_coefficients = Work::ItemCoefficients::applied;
    return shown;
}

double PricedItem::charged_phase_amount() const
{
    return is_certified() ? price.impcoe : with_coefficients(phase_amount());
}

double PricedItem::charged_total_amount() const
{
    return is_certified() ? price.impOcoe : with_coefficients(total_amount());
}

double PricedItem::expected_total_amount() const
{
    return expected(total_amount(), date);
}

double PricedItem::expected_earlier_amount() const
{
    int phase = work.scope.phase() - 1;
    int end = 0;
    // The earlier amount is judged at the end of the previous phase; where that has no date, the
    // item's date is used.
    if (phase >= 0 && item.expide != 0)
        end = first_value(text_printf("end of phase %d", phase),
                          {"select fecfin from obrfas where obride=? and fasnum=?", work.ide, phase});
    return expected(earlier_amount(), end != 0 ? end : date);
}

double PricedItem::expected(double value, int at_date) const
{
    if (is_zero(value) || is_certified())
        return value;
    // Coefficients come before the percentage, and remain the whole result for an item without a
    // contract file.
    value = with_coefficients(value);
    if (item.expide == 0)
        return value;

    int situation = 0;
    // The latest situation up to the date wins, and the higher id on the same day.
    if (at_date != 0)
        situation = first_value(text_printf("situation of %d at %d", item.expide, at_date),
                                {"select sitide from obrctrexpsit where expide=? and fec<=?"
                                 " order by fec desc, ide desc",
                                 item.expide, at_date});
    Cvar present, percentage;
    // Without a dated situation the file's present one counts; with neither, the value stays
    // whole.
    if (situation == 0) {
        has_failed |= !work.cache().lookup("obrctrexp", "sitide", item.expide, present);
        situation = present.to_int();
    }
    if (situation == 0)
        return value;
    has_failed |= !work.cache().lookup("auxobrcts", "porpon", situation, percentage);
    // A value of 200 at 50 percent gives 100.
    return round_to_decimals(work.deci, value * percentage.to_double() / 100);
}

// The result is cached under the key, so the key must name whatever varies in the query.
int PricedItem::first_value(std::string_view key, const database::Statement& query) const
{
    Cvar value;
    has_failed |= !work.cache().lookup_sql(key, query, value);
    return value.to_int();
}

} // namespace business
