#include "business/documents/product_dates.hpp"

#include "business/stock/product_locks.hpp"
#include "core/dates/date.hpp"

namespace business {

Status update_product_dates(const DocumentLine& line)
{
    const Document& document = line.document();
    if (!is_order_type(document.type()) || line.ide == 0 || line.proide == 0 ||
        document.parameter("ges_fecpenact") == 0)
        return Status::done;
    CompanyDatabase& database = document.database();
    const int date = document.header.fecdoc != 0 ? document.header.fecdoc : core::date_current();
    const int supplier = document.is_sales_side() ? 0 : document.header.entide;
    if (!lock_products(database, {line.proide})) // or two users would each make the supplier's row
        return Status::failed;
    if (supplier != 0) {
        TableDefinition table = database.table("proprv");
        core::Read<int> row = table.find_id_by_keys(line.proide, supplier);
        if (row && *row == 0)
            row = table.create_with_keys(line.proide, supplier);
        if (!row || !table.write_column(*row, "fecrec", date))
            return Status::failed;
    }
    return database.table("pro").write_column(line.proide, document.is_sales_side() ? "fecser" : "fecrec",
                                              date);
}

} // namespace business
