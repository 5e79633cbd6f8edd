#include "business/prices/agreements.hpp"

#include "business/amounts.hpp"
#include "core/text/collation.hpp"
#include "database/cursor.hpp"
#include "database/schema/table_catalogue.hpp"
#include "dictionary/prices.hpp"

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
// rates: without one there is 0, and the price stays.
Read<double> fixed_euro_rate(CompanyDatabase& database, int valid_to)
{
    std::string currency = database.parameters().get_parameter_text("divisa_divbas");
    if (currency.empty() || is_euro(currency))
        return 0.0;
    static constexpr database::TableRecord fixed_rates{.name = "kavdivfij"};
    if (int exists = database::table_exists({database, fixed_rates}); exists != 1)
        return exists == 0 ? Read{0.0} : Read<double>::failed();
    Statement query{"select cam from kavdivfij where cod=?", currency};
    if (valid_to != 0)
        query.add(" and dfec<=?", valid_to);
    Cvar rate;
    if (database.query_scalar(query.add(" order by dfec desc"), rate) != 0)
        return Read<double>::failed();
    return rate.to_double();
}

Read<LinePriceResult> read_agreed_price(CompanyDatabase& database, const PriceQuestion& question,
                                        const database::DbCursor& row)
{
    LinePriceResult price;
    price.is_priced = true;
    price.tariff = price.terms.ide = no_tariff::agreed;
    price.terms.ent = question.entity;
    price.terms.pro = question.product;
    price.terms.fecini = row.value("fecini").to_int();
    price.terms.fecfin = row.value("fecfin").to_int();
    price.terms.divcod = row.value("divcod").to_text();
    AgreedPrice& agreed = price.agreed;
    agreed = {row.value("agreement").to_int(), row.value("ide").to_int(), row.value("tar").to_double()};
    if (dictionary::is_own_currency(database, price.terms.divcod) && is_euro(question.currency.value_or("")))
    {
        const Read<double> rate = fixed_euro_rate(database, price.terms.fecfin);
        if (!rate)
            return Read<LinePriceResult>::failed();
        agreed.rate = *rate;
    }
    price.net = price.gross = agreed.in_its_currency / (is_zero(agreed.rate) ? 1 : agreed.rate);
    return price;
}

// Among the lines "l" of the agreements "a" that a text with its conditions names.
Status lowest_price(CompanyDatabase& database, const Statement& lines, const PriceQuestion& question,
                    LinePriceResult& result)
{
    Statement query{"select a.ide as agreement,a.divcod,l.ide,l.tar,l.fecini,l.fecfin from "};
    query.add(lines).add(" and l.proide=?", question.product);
    const int date = question.date;
    if (date != 0) // a line without dates has those of its agreement, which may have been withdrawn
        query
            .add(" and l.fecini<=? and (l.fecfin=0 or l.fecfin>=?) and (l.fecini<>0 or l.fecfin<>0 or"
                 " (coalesce(a.fecini,0)<=? and (coalesce(a.fecfin,0)=0 or a.fecfin>=?)))",
                 date, date, date, date)
            .add(" and not exists (select c.ide from con c where c.ide=a.ide and c.fecbaj>0 and c.fecbaj<=?)",
                 date);
    else
        query.add(" and l.fecini=0 and l.fecfin=0");
    const std::string currency = question.currency.value_or("");
    if (dictionary::is_own_currency(database, currency) || is_euro(currency))
        query.add(" and coalesce(a.divcod,'') in ('',?,?)", currency,
                  database.parameters().get_parameter_text("divisa_divbas"));
    else
        query.add(" and coalesce(a.divcod,'')=?", currency);

    database::DbCursor row{database};
    if (row.open_cursor(query.add(" order by l.ide")) != 0)
        return Status::failed;
    for (; !row.at_end(); row.move_next()) {
        Read<LinePriceResult> price = read_agreed_price(database, question, row);
        if (!price)
            return Status::failed;
        if (!result.is_priced || price->gross < result.gross)
            result = *std::move(price);
    }
    return Status::done;
}

} // namespace

Read<LinePriceResult> agreement_prices(CompanyDatabase& database, Trade trade, const PriceQuestion& question)
{
    LinePriceResult result;
    const char* own = trade == Trade::sales ? "amc a,amcpro l where l.amcide=a.ide and a.entide=?"
                                            : "amp a,amppro l where l.ampide=a.ide and a.entide=?";
    Status status = lowest_price(database, {own, question.entity}, question, result);
    if (status && !result.is_priced && trade == Trade::purchases)
        status = lowest_price(database,
                              {"amp a,amppro l where l.ampide=a.ide and a.apride in"
                               " (select tabide from conextmul where conide=? and cod='TIPTAR')",
                               question.entity},
                              question, result);
    return status ? Read{std::move(result)} : Read<LinePriceResult>::failed();
}

} // namespace business
