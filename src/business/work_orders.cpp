#include "business/work_orders.hpp"

namespace business {

int work_order_of_order_line(CompanyDatabase& database, int order_line)
{
    return order_line == 0 ? 0 : database.table("ort").find_id({"dvpproide=?", order_line});
}

} // namespace business
