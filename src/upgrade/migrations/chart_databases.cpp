#include "upgrade/migrations/chart_databases.hpp"

#include "database/schema/table_synchronisation.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

void check_gra_tables(Upgrade& upgrade)
{
    std::vector<std::string> descriptors;
    upgrade.report(upgrade.database.external_connections(descriptors));
    for (const std::string& text : descriptors) {
        database::ConnectionDescriptor descriptor = database::parse_connection_descriptor(text);
        CompanyDatabase charts;
        // One that is gone must not keep the company's own closed for ever.
        if (charts.connect_database(build_connection_string(descriptor)) != 0) {
            trace_printf("%s: %s: %s\n", translate("AVISO"), descriptor.catalog,
                         translate("NO se puede conectar"));
            continue;
        }
        constexpr auto user = database::DescriptorUser::shown;
        if (charts.descriptor_text(user) == upgrade.database.descriptor_text(user))
            continue; // it would wait for this very step
        trace_printf("%s: %s.\n", translate("Chequeo tabla gra"), descriptor.catalog);
        upgrade.report(sync_table_definition(charts.table("gra")));
    }
}

} // namespace upgrade
