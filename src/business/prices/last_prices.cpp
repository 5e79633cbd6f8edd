#include "business/amounts.hpp"
#include "business/stock/product_locks.hpp"
#include "business/stock/stock.hpp"
#include "core/text/numbers.hpp"
#include "dictionary/store_all.hpp"

namespace business {

using namespace core;
using database::ColumnValues;
using database::Statement;
using database::TableDefinition;

namespace {

// What is typed in late, with the date of an older document, is not the last price.
Status write_last_price(const TableDefinition& table, int row, double price, int date)
{
    Cvar last_date;
    if (!table.read_column(row, "fecult", last_date))
        return Status::failed;
    if (date < last_date.to_int())
        return Status::done;
    ColumnValues values{{"puc", price}};
    if (date != 0)
        values.set("fecult", date);
    return table.write_columns(row, values);
}

// In the row of a product and a customer or supplier, which is made when there is none.
Status write_last_price(const TableDefinition& table, int product, int entity, double price, int date)
{
    Read<int> row = table.find_id_by_keys(product, entity);
    if (row && *row == 0)
        row = table.create_with_keys(product, entity);
    return row ? write_last_price(table, *row, price, date) : Status::failed;
}

// What a purchase gave that is gone, the one before it gives now. Without any the price stays, for somebody
// may have typed it, and the next purchase replaces it whatever its date.
Status take_back_last_price(CompanyDatabase& database, std::string_view table_name, int row, double price,
                            int date, const Statement& purchases)
{
    const TableDefinition table = database.table(table_name);
    Cvar last_price, last_date, price_before, date_before;
    if (!table.read_by_id(row, "puc,fecult", {&last_price, &last_date}))
        return Status::failed;
    if (last_date.to_int() != date || !is_same(last_price.to_double(), price))
        return Status::done;
    if (database.query_row(Statement{"select pre,fec from mov where "}
                               .add(purchases)
                               .add(" and fechor=(select max(fechor) from mov where ")
                               .add(purchases)
                               .add(") order by ide desc"),
                           {&price_before, &date_before}) != 0)
        return Status::failed;
    ColumnValues values{{"fecult", date_before.to_int()}};
    if (!price_before.is_empty())
        values.set("puc", round_to_decimals(database.price_decimals(), price_before.to_double()));
    return table.write_columns(row, values);
}

} // namespace

Status update_supplier_last_price(CompanyDatabase& database, double price, int product, int supplier,
                                  int date)
{
    if (product == 0 || supplier == 0)
        return Status::done;
    price = round_to_decimals(database.price_decimals(), price);
    return store_all(database, [&] {
        if (!lock_products(database, {product}) ||
            !write_last_price(database.table("proprv"), product, supplier, price, date))
            return Status::failed;
        return write_last_price(database.table("pro"), product, price, date);
    });
}

Status take_back_supplier_last_price(CompanyDatabase& database, double price, int product, int supplier,
                                     int date)
{
    price = round_to_decimals(database.price_decimals(), price);
    // Not what came in at the average price
    Statement purchases{"proide=? and tip=1 and oritip=5 and destip=2 and canent>=0"
                        " and (pre=0 or prc<>0)",
                        product};
    if (!take_back_last_price(database, "pro", product, price, date, purchases))
        return Status::failed;
    const Read<int> row = database.table("proprv").find_id_by_keys(product, supplier);
    if (!row || *row == 0)
        return Status{row};
    return take_back_last_price(database, "proprv", *row, price, date,
                                purchases.add(" and oriide=?", supplier));
}

Status update_customer_last_price(CompanyDatabase& database, double price, int product, int customer,
                                  int date)
{
    if (product == 0 || customer == 0)
        return Status::done;
    price = round_to_decimals(database.price_decimals(), price);
    return store_all(database, [&] {
        return lock_products(database, {product})
                   ? write_last_price(database.table("procli"), product, customer, price, date)
                   : Status::failed;
    });
}

} // namespace business
