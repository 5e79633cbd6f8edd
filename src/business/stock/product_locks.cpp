#include "business/stock/product_locks.hpp"

#include "core/text/text_printf.hpp"
#include "dictionary/concepts/line_tables.hpp"

#include <set>

namespace business {

Status lock_products(dictionary::CompanyDatabase& database, const std::vector<int>& products)
{
    for (int product : std::set(products.begin(), products.end()))
        if (product != 0 && database.execute_sql({"update pro set canact=canact where ide=?", product}) != 0)
            return Status::failed;
    return Status::done;
}

Status lock_document_products(dictionary::CompanyDatabase& database, int type, int document,
                              std::vector<int> products)
{
    const dictionary::LineTable& lines = *dictionary::find_line_table(type);
    std::vector<int> own;
    if (database.query_int_list(
            {core::text_printf("select proide from %s where %s=? union select proide from mov where docide=?",
                               lines.name, lines.owner),
             document, document},
            own) != 0)
        return Status::failed;
    products.insert(products.end(), own.begin(), own.end());
    return lock_products(database, products);
}

} // namespace business
