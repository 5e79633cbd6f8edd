#include "business/decimals.hpp"

namespace business {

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
