#include "business/decimals.hpp"

#include "core/text/numbers.hpp"

namespace business {

std::string DocumentDecimals::quantity_text(double value) const
{
    return core::double_to_text_grouped(value, quantity);
}

std::string DocumentDecimals::amount_text(double value) const
{
    return core::double_to_text_grouped(value, amount);
}

DocumentDecimals read_decimals(dictionary::CompanyDatabase& database, database::LookupCache& cache, int work)
{
    auto of_work = [&](std::string_view column, int otherwise) {
        int own = cache.get("obr", column, work).to_int();
        return own != 0 ? own : otherwise;
    };
    return {
        .quantity = of_work("decc", database.quantity_decimals()),
        .price = of_work("decp", database.price_decimals()),
        .amount = database.amount_decimals(), // amounts are always those of the company
        .rounding = of_work("decr", -1),
    };
}

} // namespace business
