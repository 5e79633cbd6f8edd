#include "commands/table.hpp"

#include "commands/cab_records.hpp"
#include "commands/calendars.hpp"
#include "commands/companies.hpp"
#include "commands/lists.hpp"
#include "commands/service_settings.hpp"

namespace commands {

using enum service::Credentials;

static const service::CommandEntry entries[] = {
    {"Activacion", none, activate_company},
    {"DesActivacion", key, deactivate_company},
    {"Readcab", key, read_cab_record},
    {"PutWSOParams", key, put_service_settings},
    {"AddWSOParams", key, add_service_settings},
    {"OverrideWSOParams", key, override_service_settings},
    {"GetWSOParams", encrypted_key, read_service_settings},
    {"GetListaEmpresas", key_or_token, company_list},
    {"GetListaAuxiliar", encrypted_key, auxiliary_list},
    {"GetListaConceptosAcceso", encrypted_key, accessible_concept_list},
    {"GetListaConcepto", encrypted_key, concept_list},
    {"GetListaRecursos", encrypted_key, resource_list},
    {"GetListaSeries", encrypted_key, series_list},
    {"GetListaEstados", encrypted_key, state_list},
    {"PutCalendario", encrypted_key, put_calendar},
    {"GetCalendario", encrypted_key, read_calendar},
};

const service::Commands all{entries};

} // namespace commands
