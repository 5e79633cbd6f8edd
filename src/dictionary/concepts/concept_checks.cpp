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

// The time that the company has closed for a type of concept.
Verdict check_blocked_dates(CompanyDatabase& database, int type, int date)
{
    ParameterCache& parameters = database.parameters();
    const int blocked_until = parameters.get_parameter_int(text_printf("tipblo%d", type));
    if (date > blocked_until || date == parameters.get_parameter_int(text_printf("tipblv%d", type)) ||
        database.user().has_role_of(parameters.get_parameter_text("seg_blorolfec")) ||
        database.user().has_role_of(parameters.get_parameter_text(text_printf("tipblr%d", type))))
        return Verdict::allowed;
    return refuse(text_printf(
        "(%s <= %s)\n%s", date_to_text(date), date_to_text(blocked_until),
        translate(
            "El concepto está bloqueado por fechas (antes de la fecha bloqueo).\n"
            "No se puede modificar ni eliminar\n"
            "Para poder realizar alguna modificación necesitará quitar o cambiar la fecha de bloqueo")));
}

// And for entries and invoices, whatever their type.
Verdict check_closed_dates(CompanyDatabase& database, int date, ConceptUse use)
{
    const bool is_new = use == ConceptUse::creation;
    ParameterCache& parameters = database.parameters();
    const int closed_until = parameters.get_parameter_int("eje_feccierre");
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
    return Verdict::allowed;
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
    if (date == 0)
        return Verdict::allowed;
    // Somebody else may have closed a year, or opened it again, since this company was opened.
    if (!database.parameters().renew({text_printf("tipblo%d", type), text_printf("tipblv%d", type),
                                      text_printf("tipblr%d", type), "seg_blorolfec", "eje_feccierre",
                                      "seg_blofecha", "seg_blorol"}))
        return Verdict::failed;
    const bool is_invoice = is_one_of(type, type_code::sales_invoice, type_code::purchase_invoice);
    Verdict verdict = check_blocked_dates(database, type, date);
    if (verdict == Verdict::allowed && (is_entry(type) || is_invoice))
        verdict = check_closed_dates(database, date, use);
    return verdict;
}

Verdict check_open_date(CompanyDatabase& database, int id)
{
    Cvar type, date;
    if (database.query_row({"select tip,fec from con where ide=?", id}, {&type, &date}) != 0)
        return Verdict::failed;
    return check_open_date(database, type.to_int(), date.to_int(), ConceptUse::change);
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
