#include "upgrade/migrations/empty_tables.hpp"

#include "core/text/text_printf.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using core::text_printf;

void drop_table_if_empty(Upgrade& upgrade, std::string_view table, std::string_view tag)
{
    Cvar rows;
    if (upgrade.database.query_scalar(text_printf("select count(*) from %s", table), rows) == 0 &&
        rows.to_int() == 0)
        upgrade.run(text_printf("drop table %s", table), tag);
}

} // namespace upgrade
