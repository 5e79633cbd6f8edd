#include "business/stock/product_locks.hpp"
#include "business/stock/stock.hpp"
#include "core/text/numbers.hpp"
#include "dictionary/store_all.hpp"

namespace business {

using namespace core;
using database::ColumnValues;
using database::TableDefinition;

namespace {

ColumnValues last_price(CompanyDatabase& database, double price, int date)
{
    ColumnValues values{{"puc", round_to_decimals(database.price_decimals(), price)}};
    if (date != 0)
        values.set("fecult", date);
    return values;
}

// In the row of a product and a customer or supplier, which is made when there is none.
int write_last_price(const TableDefinition& table, int product, int entity, const ColumnValues& values)
{
    int row = table.find_id_by_keys(product, entity);
    if (row < 0)
        return -1;
    if (row == 0)
        return table.create_with_keys(product, entity, values) == 0 ? -1 : 0;
    return table.write_columns(row, values);
}

} // namespace

int update_supplier_last_price(CompanyDatabase& database, double price, int product, int supplier, int date)
{
    if (product == 0 || supplier == 0)
        return 0;
    ColumnValues values = last_price(database, price, date);
    return store_all(database, [&] {
        if (lock_products(database, {product}) != 0 ||
            write_last_price(database.table("proprv"), product, supplier, values) != 0 ||
            database.table("pro").write_columns(product, values) != 0)
            return -1;
        return 0;
    });
}

int update_customer_last_price(CompanyDatabase& database, double price, int product, int customer, int date)
{
    if (product == 0 || customer == 0)
        return 0;
    return store_all(database, [&] {
        Cvar last_date;
        if (lock_products(database, {product}) != 0 ||
            database.query_scalar(
                {"select fecult from procli where proide=? and cliide=?", product, customer}, last_date) != 0)
            return -1;
        if (date < last_date.to_int())
            return 0;
        return write_last_price(database.table("procli"), product, customer,
                                last_price(database, price, date));
    });
}

} // namespace business
