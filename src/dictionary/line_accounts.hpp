#pragma once

#include "core/verdict.hpp"

#include <string_view>

namespace dictionary {

class CompanyDatabase;
using core::Read;

// The accounts that the lines of sales and purchases are booked on. All answer the id of an
// account, 0 when there is none.

enum class Trade { sales, purchases };

// The account that the line has, or else the one of its product's nature (auxpronat), of its
// customer or supplier, or of the company.
Read<int> account_for_line(CompanyDatabase& database, Trade trade, int given_account, int nature, int entity);
inline Read<int> account_for_entity(CompanyDatabase& database, Trade trade, int entity)
{
    return account_for_line(database, trade, 0, 0, entity);
}

// Analytic accounts are called "C01.700": the code of a cost centre and that of an account. A
// centre with virtual accounts uses those of its model.
Read<int> analytic_account_for_cost_centre(CompanyDatabase& database, int account, int cost_centre);
Read<int> analytic_account_in_centre(CompanyDatabase& database, int cost_centre, std::string_view code);
// With "found_centre" the code may also be a whole one, which tells its cost centre.
Read<int> analytic_account_by_code(CompanyDatabase& database, int cost_centre, std::string_view code,
                                   int* found_centre = nullptr);

struct AnalyticLine {
    int account = 0;
    int nature = 0;
    int warehouse = 0;
    int product = 0;
};
Read<int> analytic_account_for_line(CompanyDatabase& database, Trade trade, int cost_centre,
                                    const AnalyticLine& line);

} // namespace dictionary
