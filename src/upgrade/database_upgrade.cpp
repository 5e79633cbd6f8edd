#include "core/process_log.hpp"
#include "dictionary/audit_log.hpp"
#include "dictionary/database_version.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using namespace core;

int upgrade_database(CompanyDatabase& database, std::string_view version)
{
    Cprocess_log process{text_printf("%s\n%s (%s)",
                                     database.descriptor_text(database::DescriptorUser::hidden),
                                     translate("Actualizando versión"), version),
                         "chequeover"};
    // A stamp that some databases were given by mistake.
    Upgrade upgrade{database, version == "2006121" ? "20061201" : version};
    if (upgrade.run_steps(upgrade_steps()) != 0)
        return -1;

    dictionary::AuditLogger audit{database};
    std::string versions = text_printf(translate("Versión anterior: %s - Versión actual: %s"), version,
                                       dictionary::program_db_version);
    audit.log({.operation = dictionary::AuditOperation::upgrade, .comment = versions});
    if (database.table("ver").write_column(1, "ver", dictionary::program_db_version) != 0)
        return -1;
    process.finish(translate("Proceso de comprobación de versión correcto"));
    return 0;
}

} // namespace upgrade
