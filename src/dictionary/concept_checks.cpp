#include "dictionary/concept_checks.hpp"

#include "core/date_text.hpp"
#include "core/error_record.hpp"
#include "core/text.hpp"
#include "core/translation.hpp"
#include "dictionary/account_structure.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concept_creation.hpp"
#include "dictionary/concept_lookup.hpp"
#include "dictionary/concept_states.hpp"

namespace dictionary {

using namespace core;

namespace {

constexpr int cost_centre_type = 21;

// The time that the company has closed for entries and invoices, whatever their type.
int check_closed_dates(CompanyDatabase& database, int date)
{
    ParameterCache& parameters = database.parameters();
    int closed_until = parameters.get_parameter_int("eje_feccierre");
    if (date <= closed_until)
        return error_printf(
            "%s\n\n( %s <= %s )",
            translate("La fecha del concepto está por debajo de la fecha de cierre o bloqueo.\n"
                      "No se puede dar de alta."),
            date_to_text(date), date_to_text(closed_until));
    if (date <= parameters.get_parameter_int("seg_blofecha") &&
        !database.user().has_role_of(parameters.get_parameter_text("seg_blorol")))
        return error_text(translate("La fecha del concepto está bloqueada.\nNo se puede dar de alta."));
    return 0;
}

int wrong_digits(std::string_view code, const char* message, int digits)
{
    return error_printf("%s: %s (%d)\n", code, translate(message), digits);
}

} // namespace

int check_type_and_date(CompanyDatabase& database, const ConceptRequest& request)
{
    int type = request.type;
    int date = request.date;
    if (type == 0)
        return error_printf("%s\n( tip=%d cod=[%s] res=[%s] )",
                            translate("No se puede crear un concepto sin tipo"), type, request.code,
                            request.description);
    if (date == 0)
        return is_one_of(type, 20, 32, 76)
                   ? error_printf("%s (%s)", translate("Para crear un asiento debe especificar una fecha"),
                                  request.code)
                   : 0;
    if (check_concept_blocking(database, type, date) != 0)
        return -1;
    return is_one_of(type, 11, 15, 20, 32, 76) ? check_closed_dates(database, date) : 0;
}

int check_account_code(CompanyDatabase& database, int type, std::string_view code)
{
    using Chart = AccountStructure::Chart;
    AccountStructure structure;
    if (type == 17) {
        if (structure.init(database, Chart::accounts) != 0)
            return -1;
        if (!structure.is_detail_code(code))
            return wrong_digits(code, "La cuenta no se puede crear; no tiene el número de dígitos correctos",
                                database.settings().account_digits);
    }
    if (type == 75) {
        if (structure.init(database, Chart::public_accounts) != 0)
            return -1;
        if (!structure.is_detail_code(code))
            return wrong_digits(code, "La cuenta no se puede crear; no tiene el número de dígitos correctos",
                                structure.detail_digits());
    }
    if (type == 19) {
        std::string_view centre_code = code_before_dot(code);
        int centre = find_concept_by_code(database, centre_code, cost_centre_type);
        if (centre <= 0)
            return centre < 0
                       ? -1
                       : error_printf("%s (%s)", translate("No se encontró centro de coste"), centre_code);
        if (structure.init(database, Chart::cost_centre, centre) != 0)
            return -1;
        if (!structure.is_detail_code(code))
            return wrong_digits(
                code, "La cuenta analítica no se puede crear; no tiene el número de dígitos correctos",
                structure.detail_digits());
    }
    return 0;
}

std::string_view code_before_dot(std::string_view code)
{
    std::size_t dot = code.find('.');
    return dot == code.npos ? std::string_view{} : code.substr(0, dot);
}

} // namespace dictionary
