#include "business/amounts.hpp"
#include "business/prices/agreements.hpp"
#include "business/prices/tariff_search.hpp"
#include "core/text/numbers.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

namespace business {

using namespace core;
using dictionary::Trade;

namespace {

struct ProductRules {
    int price_decimals = 0;
    double minimum_price = 0; // of its family, for who buys from the company
};

Read<ProductRules> read_product_rules(CompanyDatabase& database, int product)
{
    Cvar has_decimals, decimals, minimum;
    if (database.query_row(
            {"select p.fijdecp,p.decp,f.premin from pro p left join auxprolin f on f.ide=p.linide "
             "where p.ide=?",
             product},
            {&has_decimals, &decimals, &minimum}) != 0)
        return Read<ProductRules>::failed();
    ProductRules rules;
    bool may_have_own = database.parameters().get_parameter_int("divisa_decvmas") != 0;
    rules.price_decimals =
        may_have_own && has_decimals.to_bool() ? decimals.to_int() : database.price_decimals();
    rules.minimum_price = round_to_decimals(rules.price_decimals, minimum.to_double());
    return rules;
}

// Of the prices and of the discounts on them, each kind for itself, those of the highest priority
// count; only then the quantity is asked for.
void keep_most_important(std::vector<Tariff>& tariffs)
{
    auto priority = [&](bool is_discount) {
        int highest = std::numeric_limits<int>::min();
        for (const Tariff& tariff : tariffs)
            if ((tariff.tipdto != 0) == is_discount)
                highest = std::max(highest, tariff.tarpri);
        return highest;
    };
    int of_prices = priority(false);
    int of_discounts = priority(true);
    std::erase_if(tariffs, [&](const Tariff& tariff) {
        return tariff.tarpri < (tariff.tipdto != 0 ? of_discounts : of_prices);
    });
}

const Tariff* best_discount_tariff(const std::vector<Tariff>& tariffs)
{
    auto left = [](const Tariff& tariff) { return apply_discount_chain(tariff.dto, 6, 1'000'000); };
    const Tariff* best = nullptr;
    for (const Tariff& tariff : tariffs)
        if (tariff.tipdto != 0 && !tariff.dto.empty() && (!best || left(tariff) < left(*best)))
            best = &tariff;
    return best;
}

// A tariff that is left alone is taken as it is; of several the cheapest one. Where none of them gives a
// price, the discount that would count beside it is one on the usual price.
const Tariff* choose_tariff(const std::vector<Tariff>& tariffs)
{
    if (tariffs.size() == 1)
        return &tariffs.front();
    const Tariff* best = nullptr;
    for (const Tariff& tariff : tariffs)
        if (tariff.tipdto == 0 && tariff.price.is_priced && (!best || tariff.price.net < best->price.net))
            best = &tariff;
    return best ? best : best_discount_tariff(tariffs);
}

void take_tariff(const Tariff& tariff, const std::vector<Tariff>& tariffs, int decimals,
                 LinePriceResult& result)
{
    result.terms = tariff;
    result.tariff = tariff.ide;
    result.is_priced = tariff.price.is_priced;
    result.promotional_product = tariff.propromo;
    result.net = tariff.price.net;
    result.gross = tariff.price.gross;
    result.applied_discount = tariff.price.discounts;
    const Tariff* discount = tariff.tipdto == 0 ? best_discount_tariff(tariffs) : nullptr;
    // The line takes it off by itself, so the minimum price does not limit it. A chain that has no room
    // there is refused: cut short it would be another one.
    if (discount)
        for (std::string* chain : {&result.applied_discount, &result.terms.dto})
            *chain += (chain->empty() ? "" : " ") + discount->dto;
    result.net = round_to_decimals(decimals, result.net);
    result.gross = round_to_decimals(decimals, result.gross);
}

LinePriceResult price_by_tariffs(const PriceQuestion& question, const ProductRules& rules,
                                 std::vector<Tariff> tariffs)
{
    LinePriceResult result;
    keep_most_important(tariffs);
    result.depends_on_quantity =
        std::ranges::any_of(tariffs, [](const Tariff& tariff) { return !is_zero(tariff.can); });
    const double quantity = std::abs(question.quantity); // returns have the price of as many units
    std::erase_if(tariffs, [&](const Tariff& tariff) { return tariff.can - quantity >= negligible; });
    if (const Tariff* tariff = choose_tariff(tariffs))
        take_tariff(*tariff, tariffs, rules.price_decimals, result);
    // Tariffs give prices in the currency that was asked for.
    const double minimum =
        result.tariff == 0
            ? rules.minimum_price
            : round_to_decimals(rules.price_decimals, rules.minimum_price / question.exchange_rate);
    if (price_side(question) != PriceSide::purchases && !is_zero(minimum) && minimum > result.net) {
        result.net = result.gross = minimum;
        result.applied_discount.clear();
        result.is_priced = true;
    }
    return result;
}

} // namespace

Read<LinePriceResult> determine_line_price(CompanyDatabase& database, const PriceQuestion& question)
{
    const database::Readings readings{database};
    const bool is_customer = price_side(question) == PriceSide::sales;
    const Read<ProductRules> rules = read_product_rules(database, question.product);
    Read<LinePriceResult> result =
        agreement_prices(database, is_customer ? Trade::sales : Trade::purchases, question);
    if (!rules || !result)
        return Read<LinePriceResult>::failed();
    if (result->is_priced && is_customer) {
        LinePriceResult agreed = *result;
        agreed.net = agreed.gross = round_to_decimals(rules->price_decimals, agreed.gross);
        result = agreed;
    } else if (!result->is_priced) {
        Read<std::vector<Tariff>> tariffs = find_tariff(database, question);
        if (!tariffs)
            return Read<LinePriceResult>::failed();
        result = price_by_tariffs(question, *rules, *std::move(tariffs));
    }
    return readings.status() ? result : Read<LinePriceResult>::failed();
}

} // namespace business
