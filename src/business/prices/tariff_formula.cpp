#include "business/prices/tariff_formula.hpp"

#include "business/amounts.hpp"
#include "business/prices/tariff_search.hpp"
#include "business/prices/typed_number.hpp"
#include "core/text/characters.hpp"
#include "core/text/numbers.hpp"

#include <algorithm>
#include <cctype>
#include <numeric>

namespace business {

using namespace core;
using dictionary::Trade;

namespace {

constexpr int result_decimals = 8;

bool holds(std::string_view text, std::string_view part)
{
    return text.find(part) != text.npos;
}

// "P.V.P." is "PVP": its points would be taken for the beginning of a number.
std::string without_points_in_names(std::string_view formula)
{
    std::string text;
    for (char c : formula)
        if (c != '.' || text.empty() || !std::isalpha(static_cast<unsigned char>(text.back())))
            text += c;
    return text;
}

// Takes the "(R2" from the end of a formula: to how many decimals its result is rounded.
int take_rounding(std::string& formula)
{
    std::size_t suffix = str_upper(formula).find("(R");
    if (suffix == formula.npos)
        return result_decimals;
    int decimals = text_to_int_plain(std::string_view{formula}.substr(suffix + 2));
    formula.resize(suffix);
    return std::clamp(decimals, 0, 6);
}

} // namespace

// The last name that a formula holds counts, since some are parts of others.
const TariffFormulas::NamedPrice TariffFormulas::named_prices[] = {
    {"PMC", &ProductPrices::prepma}, {"PUC", &ProductPrices::puc},       {"PC", &ProductPrices::pco},
    {"PVP", &ProductPrices::pvp},    {"PVPALQ", &ProductPrices::pvpalq},
};

Status TariffFormulas::evaluate(std::string_view text, std::string_view discounts, TariffPrice& price,
                                std::optional<double> line_price)
{
    price = {};
    if (!read_product_prices())
        return Status::failed;
    std::string formula = without_points_in_names(text);
    int decimals = take_rounding(formula);
    if (formula.empty() && discounts.empty()) {
        price.net = price.gross = is_zero(prices_->pvpalq) ? usual_price() : prices_->pvpalq;
        price.is_priced = !is_zero(price.net);
        return Status::done;
    }
    Result result{usual_price(), !is_zero(usual_price())};
    if (!formula.empty()) {
        bool starts_from_line = holds(str_upper(formula), "LIN");
        if (starts_from_line && !line_price)
            return Status::done;
        std::optional<double> base;
        if (!find_base(formula, base))
            return Status::failed;
        result = calculate(formula, starts_from_line ? line_price : base, line_price);
    }
    price.discounts = discounts;
    price.gross = round_to_decimals(decimals, result.value);
    if (!discounts.empty())
        result.value = apply_discount_chain(discounts, database_.price_decimals(), result.value);
    price.net = round_to_decimals(decimals, result.value);
    price.is_priced = result.has_start || !is_zero(price.net);
    return Status::done;
}

Status TariffFormulas::read_product_prices()
{
    if (prices_)
        return Status::done;
    Cvar prepma, puc, pco, pvp, pvpalq;
    if (!database_.table("pro").read_by_id(question_.product, "prepma,puc,pco,pvp,pvpalq",
                                           {&prepma, &puc, &pco, &pvp, &pvpalq}))
        return Status::failed;
    prices_ = {in_its_currency(prepma), in_its_currency(puc), in_its_currency(pco), in_its_currency(pvp),
               in_its_currency(pvpalq)};
    return Status::done;
}

double TariffFormulas::in_its_currency(const Cvar& price) const
{
    return price.to_double() / question_.exchange_rate;
}

double TariffFormulas::usual_price() const
{
    return trade_ == Trade::sales ? prices_->pvp : prices_->pco;
}

// The price that a formula names; none in "12,5".
Status TariffFormulas::find_base(std::string_view formula, std::optional<double>& base)
{
    std::string upper = str_upper(formula);
    for (auto& [name, price] : named_prices)
        if (holds(upper, name))
            base = *prices_.*price;
    if (holds(upper, "PRVPUC")) {
        Cvar last_price;
        if (database_.query_scalar(
                {"select puc from proprv where proide=? and prvide=?", question_.product, question_.entity},
                last_price) != 0)
            return Status::failed;
        base = in_its_currency(last_price);
    }
    if (trade_ == Trade::sales && holds(upper, "TARIFA"))
        return supplier_price(formula, base);
    return Status::done;
}

// What the suppliers' tariffs say: the lowest price, or by "TARIFA_MAX" and "TARIFA_MED" another.
Status TariffFormulas::supplier_price(std::string_view formula, std::optional<double>& base)
{
    if (!supplier_prices_) {
        PriceQuestion question;
        question.document_type = document_type::purchase_offer;
        question.side = PriceSide::purchases;
        question.entity = any_entity;
        question.product = question_.product;
        question.work = question_.work;
        question.date = question_.date;
        const Read<std::vector<Tariff>> tariffs = find_tariff(database_, question);
        if (!tariffs)
            return Status::failed;
        supplier_prices_.emplace();
        for (const Tariff& tariff : *tariffs)
            if (tariff.tipdto == 0 && !is_zero(tariff.price.net))
                supplier_prices_->push_back(in_its_currency(tariff.price.net));
    }
    const std::vector<double>& prices = *supplier_prices_;
    if (prices.empty())
        base = base.value_or(0);
    else if (holds(formula, "TARIFA_MAX"))
        base = std::ranges::max(prices);
    else if (holds(formula, "TARIFA_MED"))
        base = std::reduce(prices.begin(), prices.end()) / static_cast<double>(prices.size());
    else
        base = std::ranges::min(prices);
    return Status::done;
}

TariffFormulas::Result TariffFormulas::calculate(std::string_view formula, std::optional<double> base,
                                                 std::optional<double> line_price) const
{
    std::size_t start = std::min(formula.find_first_of("0123456789.,"), formula.size());
    const Typed kind = holds(formula, "%")                          ? Typed::percentage
                       : holds(formula, "*") || holds(formula, "/") ? Typed::factor
                                                                    : Typed::amount;
    double number = typed_number(formula.substr(start), kind);
    double sign = holds(formula, "+") ? 1 : -1;
    if (holds(formula, "%") && !base) {
        double price = line_price.value_or(is_zero(prices_->pvpalq) ? prices_->pvp : prices_->pvpalq);
        return {apply_discount_chain(formula, database_.amount_decimals(), price), !is_zero(price)};
    }
    double price = line_price.value_or(base.value_or(0));
    if (holds(formula, "%"))
        return {price + sign * price * number / 100, !is_zero(price)};
    if (holds(formula, "/"))
        return {round_to_decimals(result_decimals, price / (is_zero(number) ? 1 : number)), !is_zero(price)};
    if (holds(formula, "*"))
        return {round_to_decimals(result_decimals, price * number), !is_zero(price)};
    if (base)
        return {*base + sign * number, !is_zero(*base)};
    return {typed_number(formula), start < formula.size()};
}

} // namespace business
