#include "business/prices/agreements.hpp"

#include "business/amounts.hpp"
#include "core/error_record.hpp"
#include "core/text/collation.hpp"

namespace business {

using namespace core;
using database::Statement;
using dictionary::Trade;

namespace {

bool is_euro(std::string_view currency)
{
    return currency == "€" || str_compare(currency, "EUR", CompareMode::ignore_case) == 0;
}

// A price without a currency is one in the company's own. Only some databases have the table of fixed
// rates: without one the price stays.
double price_in_euros(CompanyDatabase& database, int valid_to, double price)
{
    std::string currency = database.parameters().get_parameter_text("divisa_divbas");
    if (currency.empty() || is_euro(currency))
        return price;
    Statement query{"select cam from kavdivfij where cod=?", currency};
    if (valid_to != 0)
        query.add(" and dfec<=?", valid_to);
    Cerror_mute mute;
    double rate = database.query_double(query.add(" order by dfec desc"));
    return is_zero(rate) ? price : price / rate;
}

int lowest_price(CompanyDatabase& database, Statement query, const PriceQuestion& question,
                 std::optional<double>& price)
{
    query.add(" and l.proide=?", question.product);
    if (question.date != 0)
        query.add(" and l.fecini<=? and (l.fecfin=0 or l.fecfin>=?)", question.date, question.date);
    else
        query.add(" and l.fecini=0 and l.fecfin=0");
    std::string currency = question.currency.value_or("");
    bool takes_euros = is_euro(currency);
    query.add(takes_euros ? " and coalesce(a.divcod,'') in ('',?)" : " and coalesce(a.divcod,'')=?",
              currency);

    std::vector<double> prices;
    std::vector<int> valid_to;
    std::vector<std::string> currencies;
    if (database.query_lists(query, prices, valid_to, currencies) != 0)
        return -1;
    for (std::size_t i = 0; i < prices.size(); ++i) {
        bool is_own_currency = takes_euros && currencies[i].empty();
        double found = is_own_currency ? price_in_euros(database, valid_to[i], prices[i]) : prices[i];
        price = std::min(price.value_or(found), found);
    }
    return 0;
}

} // namespace

int agreement_prices(CompanyDatabase& database, Trade trade, const PriceQuestion& question,
                     std::optional<double>& price)
{
    price.reset();
    if (trade == Trade::sales)
        return lowest_price(database,
                            {"select l.tar,l.fecfin,a.divcod from amc a,amcpro l where l.amcide=a.ide and "
                             "a.entide=?",
                             question.entity},
                            question, price);
    constexpr std::string_view of_suppliers =
        "select l.tar,l.fecfin,a.divcod from amp a,amppro l where l.ampide=a.ide";
    if (lowest_price(database, Statement{of_suppliers}.add(" and a.entide=?", question.entity), question,
                     price) != 0)
        return -1;
    if (price)
        return 0;
    return lowest_price(database,
                        Statement{of_suppliers}.add(" and a.apride in (select tabide from conextmul where "
                                                    "conide=? and cod='TIPTAR')",
                                                    question.entity),
                        question, price);
}

} // namespace business
