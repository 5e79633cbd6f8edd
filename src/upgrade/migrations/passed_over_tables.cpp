#include "upgrade/migrations/passed_over_tables.hpp"

#include "dictionary/database_version.hpp"
#include "upgrade/migrations/card_signatures.hpp"
#include "upgrade/migrations/ticketbai_upgrade.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

namespace {

void sign_lists_of_cards(Upgrade& upgrade)
{
    if (!upgrade.counts_none("select count(*) from dCam where vcfir<>''"))
        return;
    sign_concept_lists(upgrade);
    sign_code_lists(upgrade);
}

// They were in concepts that the upgrade deleted once it had copied them.
void tell_lost_names(Upgrade& upgrade)
{
    if (const int cards = upgrade.count("select count(*) from dVen where cod='' or cod is null"); cards != 0)
        trace_printf("%s: %s: %d\n", translate("AVISO"),
                     translate("Fichas sin código ni nombre, que una actualización anterior ha perdido"),
                     cards);
}

constexpr UpgradeStep missed{dictionary::program_db_version,
                             dictionary::program_db_version,
                             {when_all("Movimientos", "pos=0", run("update Movimientos set pos=ide")),
                              migrate(sign_lists_of_cards), migrate(tell_lost_names),
                              migrate(recover_ticketbai)}};

} // namespace

Status recover_passed_over_tables(CompanyDatabase& database)
{
    return Upgrade{database, dictionary::program_db_version}.repeat_step(missed);
}

} // namespace upgrade
