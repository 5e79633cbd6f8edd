#include "commands/companies.hpp"

#include "core/text/base64.hpp"
#include "service/cab_record.hpp"
#include "service/company_keys.hpp"
#include "service/cryptography.hpp"
#include "service/list_query.hpp"
#include "variant/json_format.hpp"

namespace commands {

using namespace service;
using enum ParameterType;
using enum Presence;

namespace {

constexpr ErrorText company_not_found_exception{428, 1, "No existe una empresa registrada con el número %d"};
constexpr ErrorText company_disabled_exception{
    428, 4, "La empresa %d, está inhabilitada por su fecha de bajo o está desactivada en Taliro"};

constexpr HttpParam company_number{"NumeroEmpresa",
                                   "Numero de empresa",
                                   integer,
                                   required,
                                   "Numero de empresa en la base de datos cliente",
                                   accepts_non_negative};
constexpr HttpParam key{
    "apikey", "apiKey", text, required, "ApiKey de la empresa que se quiere activar", accepts_nonempty_text};
constexpr HttpParam uuid{"uuid",
                         "uuid",
                         text,
                         required,
                         "Identificador único de la empresa en el servicio de logins",
                         accepts_nonempty_text};
constexpr HttpParam auth_settings{"auth_settings",
                                  "configuración de autenticación",
                                  object,
                                  optional,
                                  "Plantilla para la autenticación de las peticiones",
                                  accepts_object};
constexpr HttpParam wso_settings{"wso_settings",
                                 "configuración de web service",
                                 object,
                                 optional,
                                 "Plantilla para la configuración del web service",
                                 accepts_object};
constexpr HttpParam server_public_key{"server_public_key",
                                      "Clave pública del servicio web",
                                      text,
                                      optional,
                                      "Clave pública del servidor de autenticación",
                                      accepts_nonempty_text};

constexpr HttpParam activation_parameters[] = {
    company_number, key, uuid, auth_settings, wso_settings, server_public_key,
};

void check_company(Call& call, int number)
{
    if (number == 0) // stands for none: nobody could use its key
        throw company_not_found_exception(number);
    vti::ibundle company = call.read_row({"select fecbaj, ide, desact from auxemp where numemp = ?", number});
    if (company.empty())
        throw company_not_found_exception(number);
    int leaving = company.get_long("fecbaj");
    if (company.get_long("desact") != 0 || (leaving > 0 && leaving <= vti::idate{}.yyyymmdd()))
        throw company_disabled_exception(number);
}

void activate(Call& call)
{
    int company = call.integer(company_number);
    check_company(call, company);
    check(call.database().set_current_company(company));
    KeyPair keys = generate_rsa_keys();

    call.in_transaction([&] {
        check_new_key(call, call.text(key), company);
        CabRecord authentication = read_cab(call, company, "sw_auth_keys");
        vti::ibundle document = authentication.read_json();
        document.merge(call.object(auth_settings));
        document["my_auth_keys"] =
            vti::ibundle{{"public_key", keys.public_key}, {"private_key", keys.private_key}};
        document["veltrak_key"] = base64_to_url(call.text(server_public_key));
        authentication.write_json(document);
        authentication.emp = company;
        authentication.cod = "sw_auth_keys";
        authentication.dat = call.text(uuid);
        save_cab(call, authentication);

        CabRecord settings = read_cab(call, company, "sw_wso_par");
        settings.merge_json(call.object(wso_settings));
        settings.emp = company;
        settings.cod = "sw_wso_par";
        settings.dat = call.text(key);
        save_cab(call, settings);
        call.reply().data()["wso_config"] = settings.datbin;
    });
    call.reply().data()["public_key"] = keys.public_key;
}

void deactivate(Call& call)
{
    call.execute(
        {"update cab set dat = '' where cod in ('sw_wso_par', 'sw_auth_keys') and emp = ?", call.company()});
}

constexpr HttpParam activation{"activacion",
                               "filtro activación",
                               text,
                               optional,
                               "Filtro por activación. (A) Activadas, (S) Sin activar, (T) Todas ",
                               accepts_one_char};
constexpr HttpParam tax_id{"nif", "NIF", text, optional, "NIF de la empresa", accepts_nif};

constexpr HttpParam list_parameters[] = {
    activation, filter_parameter, search_parameter, order_names_parameter, tax_id,
};

// What a company's row of table cab says; the key is never among it.
std::string parameter_of_company(const std::string& code)
{
    return "(select cab.dat from cab where cab.emp = auxemp.numemp and cab.cod = '" + code + "')";
}

std::string has_parameter(const std::string& code)
{
    return "exists (select 1 from cab where cab.emp = auxemp.numemp and cab.cod = '" + code +
           "' and cab.dat like '_%')";
}

void list_companies(Call& call)
{
    const std::string has_key = has_parameter("sw_wso_par"), has_uuid = has_parameter("sw_auth_keys");
    ListQuery list{
        .tables = {},
        .from = "auxemp",
        .columns = {{"auxemp.ide", "ide"},
                    {"auxemp.cod", "codigo"},
                    {"auxemp.res", "resumen"},
                    {"auxemp.numemp", "numero"},
                    {parameter_of_company("sw_auth_keys"), "uuid"},
                    {parameter_of_company("dirfis_cif"), "nif"},
                    {"case when " + has_key + " then 1 else 0 end", "activada"}},
        .where = {"auxemp.desact = 0"},
        .order = {{"resumen"}},
        .searched = {"auxemp.cod", "auxemp.res"},
    };
    if (std::string nif = call.text(tax_id); !nif.empty())
        list.where.add(" and " + parameter_of_company("dirfis_cif") + " = ?", nif);
    std::string state = call.text(activation).substr(0, 1);
    if (state == "A" || state == "a")
        list.where.add(" and (" + has_key + " or " + has_uuid + ")");
    else if (state == "S" || state == "s")
        list.where.add(" and (not " + has_key + " or not " + has_uuid + ")");
    list.apply_filter(call);
    list.apply_search(call, search_parameter);
    list.apply_order_names(call);
    call.reply().data_array() = list.rows(call);
}

} // namespace

const Command activate_company{
    .title = "Método de activación",
    .description =
        "Almacena las claves de de comunicación con el servicio de autenticación de Quorvane. Crea el par de "
        "firmas RSA y devuelve su clave pública",
    .parameters = activation_parameters,
    .execute = activate,
};

const Command deactivate_company{
    .title = "Método de desactivación",
    .description = "Elimina las claves de activación",
    .execute = deactivate,
};

const Command company_list{
    .title = "Listado de empresas",
    .description = "Devuelve el listado de empresas configuradas en una base de datos de Taliro",
    .parameters = list_parameters,
    .data = ReplyData::array,
    .execute = list_companies,
    .version = 11,
    .configuration =
        "Variable DB.AUTH en el archivo *.ini con la cadena de conexión de la base de datos que tiene los "
        "registros de usuarios",
};

} // namespace commands
