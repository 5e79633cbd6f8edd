#include "upgrade/migrations/empty_tables.hpp"

#include "core/text/text_printf.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using core::text_printf;

void drop_table_if_empty(Upgrade& upgrade, std::string_view table)
{
    if (upgrade.counts_none(text_printf("select count(*) from %s", table)))
        upgrade.drop_table(table);
}

} // namespace upgrade
