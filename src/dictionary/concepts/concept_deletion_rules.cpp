#include "core/dates/date_text.hpp"
#include "core/error_record.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_numbering.hpp"
#include "dictionary/concepts/concept_parts.hpp"
#include "dictionary/concepts/concept_types.hpp"

#include <algorithm>

namespace dictionary {

using namespace core;

namespace {

// Rows that name a concept of this type, and what to do about them.
struct Obstacle {
    int type;
    std::string_view table;
    std::string_view column;
    std::string_view message;
};

constexpr std::string_view account_has_groups =
    "El grupo de cuenta no se puede eliminar porque tiene subcuentas.\n"
    "Debe primero eliminar las subcuentas o en su lugar puede dar de baja la cuenta (grupo).";
constexpr std::string_view entity_has_invoices =
    "La entidad no se puede eliminar porque tiene facturas asociadas.\n"
    "En su lugar lo puede dar de baja o eliminar antes todas sus facturas.";
constexpr std::string_view invoice_has_contract =
    "La factura no se puede eliminar porque está relacionado con un contrato de venta.\n"
    "Debe localizar el contrato de venta y eliminar la factura desde ahi";

constexpr Obstacle obstacles[] = {
    {type_code::account, "apu", "cueide",
     "La cuenta no se puede eliminar porque tiene movimientos (apuntes)\n"
     "Elimine antes todos los apuntes de la cuenta."},
    {type_code::analytic_account, "apa", "cueide",
     "La cuenta analítica no se puede eliminar porque tiene movimientos (apuntes analíticos)\n"
     "Elimine antes todos los apuntes de la cuenta."},
    {type_code::account_group, "cug", "padide", account_has_groups},
    {type_code::account_group, "cua", "padide", account_has_groups},
    {type_code::analytic_group, "cag", "padide", account_has_groups},
    {type_code::analytic_group, "caa", "padide", account_has_groups},
    {type_code::customer, "dvf", "entide", entity_has_invoices},
    {type_code::supplier, "dcf", "entide", entity_has_invoices},
    {type_code::sales_invoice, "cvecyp", "docide", invoice_has_contract},
    {type_code::purchase_invoice, "cvecyp", "docide", invoice_has_contract},
    {type_code::collection, "cvecyp", "cypide",
     "El cobro no se puede eliminar porque está relacionado con un contrato de venta.\n"
     "Debe localizar el contrato de venta y eliminar el cobro desde ahi <BOTÓN: Elimina Cobro>"},
    {type_code::sales_contract, "cvecyp", "cveide",
     "El contrato no se puede eliminar porque tiene cobros.\n"
     "Debe localizar el contrato de venta y eliminar los cobros antes de eliminar el mismo"},
    {type_code::resource, "hgvres", "reside",
     "El recurso no se puede eliminar porque está siendo utilizado en hojas de gastos.\n"
     "En su lugar puede darlo de baja o eliminar antes sus hojas de gastos"},
    {type_code::resource, "hmores", "reside",
     "El recurso no se puede eliminar porque está siendo utilizado en partes de trabajo.\n"
     "En su lugar puede darlo de baja o eliminar antes sus parte de trabajo"},
    {type_code::promotion, "uve", "prmide",
     "La promoción no se puede eliminar porque tiene unidades de venta asociadas.\n"
     "Debe primero eliminar las unidades de venta o en su lugar puede dar de baja la promoción."},
    {type_code::inventory_element, "inv", "pad",
     "El elemento no se puede eliminar porque tiene elementos descendientes.\nDebe primero eliminar éstos."},
};

constexpr std::string_view tables_with_products[] = {"dvopro", "dvppro", "dvapro", "dvfpro", "dcopro",
                                                     "dcppro", "dcapro", "dcfpro", "dncpro"};

// Offers, orders, delivery notes, invoices, contracts and certificates: their lines go on from one
// to the next.
constexpr bool is_commercial_document(int type)
{
    return (type >= type_code::sales_offer && type <= type_code::purchase_invoice) ||
           is_one_of(type, type_code::purchase_contract, type_code::work_certification);
}

// The first rule that does not allow the deletion decides.
class DeletionRules {
public:
    DeletionRules(CompanyDatabase& database, int id, int type)
        : database_(database)
        , id_(id)
        , type_(type)
    {
    }

    Verdict check()
    {
        for (auto step : {&DeletionRules::check_obstacles, &DeletionRules::check_extended_fields,
                          &DeletionRules::check_accounting, &DeletionRules::check_lines_that_went_on,
                          &DeletionRules::check_type, &DeletionRules::check_lines})
            if (Verdict verdict = (this->*step)(); verdict != Verdict::allowed)
                return verdict;
        return Verdict::allowed;
    }

private:
    Verdict refuse(std::string_view message)
    {
        error_printf("%s:\n%s", concept_code_and_description(database_, id_), translate(message));
        return Verdict::refused;
    }

    // Refuses when a query counts any rows.
    Verdict refuse_rows(const Statement& count, std::string_view message)
    {
        Cvar rows;
        if (database_.query_scalar(count, rows) != 0)
            return Verdict::failed;
        if (rows.to_int() == 0)
            return Verdict::allowed;
        error_printf("%s: %s:\n%s", database_.concept_type_name(type_),
                     concept_code_and_description(database_, id_), translate(message));
        return Verdict::refused;
    }

    Verdict check_obstacles()
    {
        for (auto& [type, table, column, message] : obstacles) {
            int found = type == type_ ? database_.row_exists(table, column, id_) : 0;
            if (found != 0)
                return found == 1 ? refuse(message) : Verdict::failed;
        }
        return Verdict::allowed;
    }

    Verdict check_extended_fields()
    {
        return refuse_rows({"select count(*) from conext where camtip=6 and valn=?", id_},
                           "No se puede eliminar porque se referencia en campos extendidos.\n"
                           "Debe eliminar esos campos antes de eliminar el concepto");
    }

    // What accounting has made of the concept (table rac) comes first.
    Verdict check_accounting()
    {
        if (type_ == type_code::accounting_entry)
            return check_origin_of_entry();
        Cvar payment_class;
        if (type_ == type_code::payment && !database_.table("pag").read_column(id_, "cla", payment_class))
            return Verdict::failed;
        if (is_one_of(type_, type_code::payroll, type_code::payslip) ||
            is_one_of(payment_class.to_int(), 4, 5, 6))
            return Verdict::allowed;
        Verdict verdict =
            may_delete_processes()
                ? refuse_rows({"select count(*) from rac where conide=? and asiide>0", id_},
                              "No se puede eliminar porque tiene procesos CON ASIENTOS realizados.\n"
                              "Debe deshacer el/los proceso/s antes de eliminar el concepto")
                : refuse_rows({"select count(*) from rac where conide=?", id_},
                              "No se puede eliminar porque tiene procesos realizados.\n"
                              "Debe deshacer el/los proceso/s antes de eliminar el concepto");
        if (verdict != Verdict::allowed || type_ != type_code::media_document)
            return verdict;
        return refuse_rows({"select count(*) from rac where dogide=?", id_},
                           "No se puede eliminar porque figura en algún proceso realizado.\n"
                           "Debe deshacer el/los proceso/s antes de eliminar el concepto");
    }

    Verdict check_origin_of_entry()
    {
        if (parameter("var_asielimina") != 0)
            return Verdict::allowed;
        return refuse_rows(
            {"select count(*) from rac where asiide=?", id_},
            "No se puede eliminar el asiento porque viene de una contabilización de documento.\n"
            "Debe deshacer el/los proceso/s para poderlo eliminar,\n"
            "o bien modificar el parámetro general que permite eliminar directamente asientos.");
    }

    bool may_delete_processes()
    {
        return parameter("var_docelimina") != 0 &&
               check_role(database_.user(), database_.parameters().get_parameter_text("var_doceliminarol"));
    }

    int parameter(std::string_view code) { return database_.parameters().get_parameter_int(code); }

    Verdict check_lines_that_went_on()
    {
        if (!is_commercial_document(type_))
            return Verdict::allowed;
        std::string_view document = find_concept_type(type_)->table;
        return refuse_rows(
            {text_printf("select count(*) from %spro p, %sprodes d where d.docproide=p.ide and "
                         "p.docide=?",
                         document, document),
             id_},
            "No se puede eliminar porque alguna de sus líneas ha pasado a otro documento.\n"
            "Debe eliminar esos documentos antes de eliminar el concepto");
    }

    Verdict check_type()
    {
        switch (type_) {
        case type_code::product:
            return check_product();
        case type_code::sales_invoice:
        case type_code::purchase_invoice:
            return check_invoice();
        case type_code::work_report:
            return check_work_report(database_, id_);
        case type_code::payslip:
            return check_payslip();
        default:
            return Verdict::allowed;
        }
    }

    Verdict check_product()
    {
        for (std::string_view table : tables_with_products) {
            int found = database_.row_exists(table, "proide", id_);
            if (found == 1)
                error_printf(
                    "%s:\n%s\n(%s)", concept_code_and_description(database_, id_),
                    translate("El producto no se puede eliminar porque tiene referencias en algún "
                              "documento.\nDebe primero eliminar el producto de los documentos, o bien "
                              "darlo de baja."),
                    database_.table(table).record().description);
            if (found != 0)
                return found == 1 ? Verdict::refused : Verdict::failed;
        }
        return Verdict::allowed;
    }

    Verdict check_invoice()
    {
        Cvar received;
        if (database_.query_scalar({"select fecrec from consii where conide=? order by pos desc", id_},
                                   received) != 0)
            return Verdict::failed;
        if (received.to_int() != 0) {
            error_printf(
                "%s:\n%s (%s).", concept_code_and_description(database_, id_),
                translate("El documento no se puede eliminar porque tiene fecha de recepción en el SII"),
                date_to_text(received.to_int()));
            return Verdict::refused;
        }
        if (Verdict verdict = check_payments(type_ == type_code::sales_invoice ? "cob" : "pag");
            verdict != Verdict::allowed)
            return verdict;
        Cvar rental;
        if (type_ == type_code::sales_invoice && !database_.table("dvf").read_column(id_, "tipalq", rental))
            return Verdict::failed;
        return rental.to_int() == 1 ? check_rental_invoice(database_, id_) : Verdict::allowed;
    }

    Verdict check_payments(std::string_view table)
    {
        std::vector<int> payments;
        if (database_.query_int_list({text_printf("select ide from %s where conide=?", table), id_},
                                     payments) != 0)
            return Verdict::failed;
        for (int id : payments)
            if (Verdict verdict = check_concept_delete(database_, id); verdict != Verdict::allowed) {
                error_printf("%s : %s\n%s", translate("Al intentar eliminar efecto"),
                             concept_code_and_description(database_, id), last_error().message);
                return verdict;
            }
        return Verdict::allowed;
    }

    Verdict check_payslip()
    {
        Cvar closed;
        if (!database_.table("nom").read_column(id_, "fecasi", closed))
            return Verdict::failed;
        if (closed.to_int() != 0)
            return refuse("No se puede eliminar una nómina cerrada.");
        return check_payments("pag");
    }

    Verdict check_lines() { return line_rules().check_lines(database_, type_, id_); }

    CompanyDatabase& database_;
    int id_;
    int type_;
};

} // namespace

Verdict check_concept_delete(CompanyDatabase& database, int id)
{
    int type = 0;
    if (id == root_concept) {
        error_text(translate("La carpeta raíz no se puede eliminar"));
        return Verdict::refused;
    }
    if (Verdict verdict = concept_rows_editable(database, id); verdict != Verdict::allowed)
        return verdict;
    return !read_concept_type(database, id, type) ? Verdict::failed
                                                  : DeletionRules{database, id, type}.check();
}

} // namespace dictionary
