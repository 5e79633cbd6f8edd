/*
 * Keeps the currencies of one work and answers what a unit of each is worth in the work's own. The
 * read has to come first, since it sets the company's currency, the work's currency and the rate
 * between them, on which the later look-ups rely.
 */
#include "business/works/work_currencies.hpp"

#include "business/amounts.hpp"
#include "core/error_record.hpp"
#include "core/text/collation.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>

namespace business {

using namespace core;

// Starts from an empty object, so reading again does not add to the former list. After a failure
// it may be partly filled.
Status WorkCurrencies::read_work_currencies(CompanyDatabase& database, int work)
{
    *this = {};
    const database::Readings readings{database};
    company_currency_ = database.parameters().get_parameter_text("divisa_divbas");
    Cvar currency, rate;
    if (!readings.status() ||
        database.query_row({"select divcod,divcam from obr where ide=?", work}, {&currency, &rate}) != 0)
        return Status::failed;
    // A work that names no currency is kept in the company's.
    work_currency_ = currency.to_text().empty() ? company_currency_ : currency.to_text();
    work_rate_ = rate.to_double();

    // A currency that is not defined for the company's own is called as it is elsewhere.
    database::ValueRows rows;
    if (database.query_values({"select d.divcod, d.divcam, d.fec, m.res, m.abr, m.decpre, m.decimp,"
                               " (select max(o.res) from divmon o where o.cod=d.divcod),"
                               " (select max(o.abr) from divmon o where o.cod=d.divcod), d.ide"
                               " from obrdiv d left join divmon m on m.divbas=? and m.cod=d.divcod where "
                               "d.obride=? order by d.pos",
                               company_currency_, work},
                              rows) != 0)
        return Status::failed;
    // Columns are taken by their place in the select: 7 and 8 are the name and symbol found under
    // any base currency, used where 3 and 4 are empty. A change to the select must keep these
    // numbers in step.
    for (auto& row : rows) {
        std::string name = row[3].to_text();
        std::string symbol = row[4].to_text();
        currencies.push_back(
            {row[0].to_text(), row[1].to_double(), row[2].to_int(), name.empty() ? row[7].to_text() : name,
             symbol.empty() ? row[8].to_text() : symbol, row[5].to_int(), row[6].to_int(), row[9].to_int()});
    }
    return Status::done;
}

// The pointer leads into currencies, so it is good only until that list is changed or read again.
const WorkCurrency* WorkCurrencies::find(std::string_view code) const
{
    auto found = std::ranges::find_if(currencies, [&](const WorkCurrency& currency) {
        return str_compare(currency.code, code, CompareMode::ignore_case) == 0;
    });
    return found == currencies.end() ? nullptr : &*found;
}

std::optional<double> WorkCurrencies::find_work_currency_rate(std::string_view code) const
{
    // Comes first, so that where work and company share a currency the rate is 1, whatever divcam
    // holds.
    if (str_compare(code, work_currency_) == 0)
        return 1;
    const WorkCurrency* currency = find(code);
    // The company's currency goes by the work's own rate, even if the list has a row for it. With
    // a divcam of 0.9, one unit of it is worth 0.9 in the work.
    double rate = str_compare(code, company_currency_) == 0 ? work_rate_ : currency ? currency->rate : 0;
    // A rate of 0 counts as unknown, whether the currency is missing or its row has no rate.
    if (!is_zero(rate))
        return rate;
    error_printf("%s: %s. %s", translate("Divisa"), code,
                 translate("No se ha encontrado cambio para la divisa."));
    return {};
}

} // namespace business
