#include "commands/table.hpp"

#include "commands/cab_records.hpp"
#include "commands/calendars.hpp"
#include "commands/companies.hpp"
#include "commands/internet_user_writing.hpp"
#include "commands/internet_users.hpp"
#include "commands/lists.hpp"
#include "commands/preferences.hpp"
#include "commands/service_settings.hpp"
#include "commands/user_configuration.hpp"
#include "commands/users.hpp"
#include "commands/working_days.hpp"

namespace commands {

using enum service::Credentials;

static const service::CommandEntry entries[] = {
    {"Activacion", none, activate_company},
    {"DesActivacion", key, deactivate_company},
    {"Readcab", key, read_cab_record},
    {"Newcab", key, put_cab_record},
    {"PutWSOParams", key, put_service_settings},
    {"AddWSOParams", key, add_service_settings},
    {"OverrideWSOParams", key, override_service_settings},
    {"GetWSOParams", encrypted_key, read_service_settings},
    {"GetPreferencias", encrypted_key, read_preferences},
    {"SetPreferencias", encrypted_key, set_preferences},
    {"CleanPreferencias", encrypted_key, clean_preferences},
    {"GetListaEmpresas", key_or_token, company_list},
    {"GetListaAuxiliar", encrypted_key, auxiliary_list},
    {"GetListaConceptosAcceso", encrypted_key, accessible_concept_list},
    {"GetListaConcepto", encrypted_key, concept_list},
    {"GetListaRecursos", encrypted_key, resource_list},
    {"GetListaSeries", encrypted_key, series_list},
    {"GetListaEstados", encrypted_key, state_list},
    {"GetIUsuario", encrypted_key, read_internet_user},
    {"GetlistaIUsuarios", encrypted_key, internet_user_list},
    {"Autocrearusuarios", key, create_internet_users},
    {"Putiusuario", key, put_internet_user},
    {"Cleaniusuario", key, clean_internet_user},
    {"Putusuario", encrypted_key, save_user},
    {"ConfiguraIUsuario", encrypted_key, configure_user},
    {"PutCalendario", encrypted_key, put_calendar},
    {"GetCalendario", encrypted_key, read_calendar},
    {"AsignaJornadas", encrypted_key, assign_working_days},
    {"GetListaJornadas", encrypted_key, working_day_list},
    {"PutJornada", encrypted_key, put_working_day},
};

const service::Commands all{entries};

} // namespace commands
