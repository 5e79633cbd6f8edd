#include "dictionary/concepts/concept_checks.hpp"

#include "core/dates/date_text.hpp"
#include "core/error_record.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "database/records/code_texts.hpp"
#include "dictionary/account_structure.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_creation.hpp"
#include "dictionary/concepts/concept_lookup.hpp"
#include "dictionary/concepts/concept_states.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/store_all.hpp"

namespace dictionary {

using namespace core;

namespace {

Verdict refuse(std::string_view reason, std::source_location where = std::source_location::current())
{
    error_text(reason, where);
    return Verdict::refused;
}

bool is_entry(int type)
{
    return is_one_of(type, type_code::accounting_entry, type_code::analytic_entry, type_code::public_entry);
}

// The time that the company has closed for entries and invoices, whatever their type.
Verdict check_closed_dates(CompanyDatabase& database, int date, ConceptUse use)
{
    const bool is_new = use == ConceptUse::creation;
    ParameterCache& parameters = database.parameters();
    const database::Readings readings{database};
    int closed_until = parameters.get_parameter_int("eje_feccierre");
    if (date <= closed_until)
        return refuse(
            text_printf("%s\n\n( %s <= %s )",
                        translate(is_new ? "La fecha del concepto está por debajo de la fecha de cierre o "
                                           "bloqueo.\nNo se puede dar de alta."
                                         : "La fecha del concepto está por debajo de la fecha de cierre o "
                                           "bloqueo.\nNo se puede modificar ni eliminar."),
                        date_to_text(date), date_to_text(closed_until)));
    if (date <= parameters.get_parameter_int("seg_blofecha") &&
        !database.user().has_role_of(parameters.get_parameter_text("seg_blorol")))
        return refuse(translate(is_new ? "La fecha del concepto está bloqueada.\nNo se puede dar de alta."
                                       : "La fecha del concepto está bloqueada.\n"
                                         "No se puede modificar ni eliminar."));
    return verdict_after(readings.status());
}

// The chart to which an account belongs, which for analytic ones is that of the cost centre
// before the dot.
Verdict find_chart(CompanyDatabase& database, int type, std::string_view code, AccountStructure& structure)
{
    using Chart = AccountStructure::Chart;
    if (type != type_code::analytic_account)
        return verdict_after(structure.init(
            database, type == type_code::public_account ? Chart::public_accounts : Chart::accounts));
    std::string_view centre_code = database::code_before_dot(code);
    const Read<int> centre = find_concept_by_code(database, centre_code, type_code::cost_centre);
    if (!centre)
        return Verdict::failed;
    if (*centre == 0)
        return refuse(text_printf("%s (%s)", translate("No se encontró centro de coste"), centre_code));
    return verdict_after(structure.init(database, Chart::cost_centre, *centre));
}

} // namespace

Verdict check_open_date(CompanyDatabase& database, int type, int date, ConceptUse use)
{
    if (Verdict verdict = check_concept_blocking(database, type, date);
        date == 0 || verdict != Verdict::allowed)
        return verdict;
    const bool is_invoice = is_one_of(type, type_code::sales_invoice, type_code::purchase_invoice);
    return is_entry(type) || is_invoice ? check_closed_dates(database, date, use) : Verdict::allowed;
}

Verdict check_type_and_date(CompanyDatabase& database, const ConceptRequest& request)
{
    int type = request.type;
    if (type == 0)
        return refuse(text_printf("%s\n( tip=%d cod=[%s] res=[%s] )",
                                  translate("No se puede crear un concepto sin tipo"), type, request.code,
                                  request.description));
    if (request.date == 0 && is_entry(type))
        return refuse(text_printf("%s (%s)", translate("Para crear un asiento debe especificar una fecha"),
                                  request.code));
    return check_open_date(database, type, request.date, ConceptUse::creation);
}

Verdict check_account_code(CompanyDatabase& database, int type, std::string_view code)
{
    if (!is_one_of(type, type_code::account, type_code::public_account, type_code::analytic_account))
        return Verdict::allowed;
    AccountStructure structure;
    if (Verdict verdict = find_chart(database, type, code, structure); verdict != Verdict::allowed)
        return verdict;
    if (structure.is_detail_code(code))
        return Verdict::allowed;
    const char* message =
        type == type_code::analytic_account
            ? "La cuenta analítica no se puede crear; no tiene el número de dígitos correctos"
            : "La cuenta no se puede crear; no tiene el número de dígitos correctos";
    int digits = type == type_code::account ? database.settings().account_digits : structure.detail_digits();
    return refuse(text_printf("%s: %s (%d)\n", code, translate(message), digits));
}

} // namespace dictionary
