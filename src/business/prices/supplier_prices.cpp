#include "business/prices/supplier_prices.hpp"

#include "business/amounts.hpp"

namespace business {

using core::Cvar;
using core::Read;
using database::Statement;

Read<double> supplier_purchase_price(CompanyDatabase& database, int product, int supplier)
{
    if (product == 0)
        return 0.0;
    Cvar price;
    if (supplier != 0 &&
        database.query_scalar({"select puc from proprv where proide=? and prvide=?", product, supplier},
                              price) != 0)
        return Read<double>::failed();
    if (!is_zero(price.to_double()))
        return price.to_double();
    Cvar last;
    Cvar average;
    Cvar cost;
    if (!database.table("pro").read_by_id(product, "puc,prepma,pco", {&last, &average, &cost}))
        return Read<double>::failed();
    for (const Cvar* candidate : {&last, &average})
        if (!is_zero(candidate->to_double()))
            return candidate->to_double();
    return cost.to_double();
}

} // namespace business
