#include "dictionary/prices.hpp"

#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/text/text_printf.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_types.hpp"

#include <cmath>

namespace dictionary {

using namespace core;
using database::LookupCache;

namespace {

constexpr double negligible = 0.00001;

Statement currency_query(std::string_view column, std::string_view base, std::string_view currency)
{
    return {text_printf("select %s from divmon where divbas=? and cod=?", column), base, currency};
}

} // namespace

std::string format_amount(const CompanyDatabase& database, double amount)
{
    return double_to_text_grouped(amount, database.amount_decimals());
}

double round_to_6_decimals(double value)
{
    return std::abs(value) < negligible ? 0 : round_to_decimals(6, value);
}

bool is_own_currency(CompanyDatabase& database, std::string_view currency)
{
    return currency.empty() || currency == database.parameters().get_parameter_text("divisa_divbas");
}

Cvar currency_table_value(CompanyDatabase& database, std::string_view column, std::string_view currency)
{
    Cvar value;
    if (database.query_scalar(
            currency_query(column, database.parameters().get_parameter_text("divisa_divbas"), currency),
            value) != 0)
        database.count_failed_read();
    return value;
}

Read<double> currency_rate_at(CompanyDatabase& database, std::string_view currency, int date,
                              LookupCache& cache)
{
    std::string base = database.parameters().get_parameter_text("divisa_divbas");
    Cvar rate;
    if (!cache.lookup_sql(text_printf("divmon.cam_%s_%s", base, currency),
                          currency_query("cam", base, currency), rate))
        return Read<double>::failed();
    if (date == 0)
        return rate.to_double();
    Cvar of_date;
    if (database.query_scalar({"select cam from divcam where divbas=? and cod=? and fec<=? order by fec desc",
                               base, currency, date},
                              of_date) != 0)
        return Read<double>::failed();
    return std::abs(of_date.to_double()) < negligible ? rate.to_double() : of_date.to_double();
}

Read<double> exchange_rate_between_currencies(CompanyDatabase& database, int date, std::string_view from,
                                              std::string_view to, LookupCache& cache)
{
    if (from == to)
        return 1.0;
    // A currency without a rate gives 0.
    auto rate_of = [&](std::string_view currency) {
        return is_own_currency(database, currency) ? Read<double>{1.0}
                                                   : currency_rate_at(database, currency, date, cache);
    };
    const Read<double> rate = rate_of(from);
    const Read<double> other = rate_of(to);
    if (!rate || !other)
        return Read<double>::failed();
    return std::abs(*other) < negligible ? 0.0 : *rate / *other;
}

Read<bool> discount_modifies_price(CompanyDatabase& database, int entity)
{
    constexpr int changes_total = 1;
    Cvar own;
    Cvar type;
    if (!read_concept_subtype_column(database, entity, "moddtopre", own) ||
        !database.table("con").read_column(entity, "tip", type))
        return Read<bool>::failed();
    if (own.to_int() != 0)
        return own.to_int() != changes_total;
    bool buys_from_us = is_one_of(type.to_int(), type_code::customer, type_code::reference);
    return database.parameters().get_parameter_int(buys_from_us ? "fac_vendtopre" : "fac_comdtopre") != 0;
}

} // namespace dictionary
