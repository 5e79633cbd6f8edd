// The rows that go with invoices for their reports to the Spanish tax authorities: consii for the
// immediate supply of information on VAT, conbatuz for its counterpart in the Basque Country.

#include "core/text/characters.hpp"
#include "core/text/text.hpp"
#include "dictionary/column_texts.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/new_concept.hpp"
#include "dictionary/document_classes.hpp"

namespace dictionary {

using namespace core;

namespace {

// The parameters of a report.
struct Report {
    struct Side {
        std::string_view shows_description; // 1: the operation is described as the invoice is
        std::string_view description;       // of operations, when not
        std::string_view key;               // of the kind of operation
    };
    std::string_view is_required;
    std::string_view agency;
    Side sales;
    Side purchases;
};
constexpr Report vat_report{"sii_est_obl_pre",
                            "sii_num_age_tri",
                            {"sii_est_ven_res", "sii_est_ven_des", "sii_est_ven_cla"},
                            {"sii_est_com_res", "sii_est_com_des", "sii_est_com_cla"}};
constexpr Report basque_report{"tbai_est_obl_pre",
                               "tbai_num_age_tri",
                               {"tbai_est_res", "tbai_est_des", "tbai_cla_ope"},
                               {"tbai_est_res_com", "tbai_est_des_com", "tbai_cla_ope_com"}};

bool is_company_in_spain(ParameterCache& parameters)
{
    std::string country = str_upper(str_left(parameters.get_parameter_text("pais_cod"), 2));
    return country.empty() || country == "ES";
}

ColumnValues operation(const NewConcept& created, const Report& report)
{
    ParameterCache& parameters = created.database.parameters();
    int type = created.type.type;
    const Report::Side& side = type == type_code::purchase_invoice ? report.purchases : report.sales;
    std::string description = created.description;
    if (parameters.get_parameter_int(side.shows_description) != 1)
        description = parameters.get_parameter_text(
            type == type_code::sales_invoice ? report.sales.description : report.purchases.description);
    return {{"conide", created.id},
            {"fecope", type == type_code::sales_invoice ? created.date : 0},
            {"tipdoc", type == type_code::customs_document ? "F5" : "F1"},
            {"claope", parameters.get_parameter_text(side.key)},
            {"desope", description},
            {"agetri", parameters.get_parameter_int(report.agency)}};
}

Status create_vat_row(NewConcept& created)
{
    ColumnValues values = operation(created, vat_report);
    created.takes_class = true;
    if (created.type.type == type_code::customs_document) {
        values.set("claope", "01");
    } else {
        const DocumentClassDefinitions& classes = document_classes("ES");
        if (created.document_class == 0)
            created.document_class = classes.default_class(created.type.type);
        std::string code = classes.code_for_class(created.type.type, created.document_class);
        if (!code.empty())
            values.set("tipdoc", str_left(code, 2));
    }
    values.set("tipcom", "A0");
    for (std::string_view flag : {"emiter", "facsimcua", "facsinide", "difplaenv"})
        values.set(flag, "N");
    const TableDefinition table = created.database.table("consii");
    cut_to_columns(table, {"desope"}, values);
    return table.create_record(values);
}

Status create_basque_row(const NewConcept& created)
{
    ColumnValues values = operation(created, basque_report);
    values.set("seride", created.series);
    values.set("tipope", "A00");
    if (values.find("agetri")->to_int() == 0) { // this agency wants the chapters of a register
        bool is_sale = created.type.type == type_code::sales_invoice;
        values.set("capilroe", is_sale ? "1" : "2");
        if (is_sale)
            values.set("subcapilroe", "1.1");
    }
    const TableDefinition table = created.database.table("conbatuz");
    cut_to_columns(table, {"desope"}, values);
    return table.create_record(values);
}

} // namespace

Status create_tax_reporting_rows(NewConcept& created)
{
    ParameterCache& parameters = created.database.parameters();
    if (!is_one_of(created.type.type, type_code::sales_invoice, type_code::purchase_invoice,
                   type_code::customs_document) ||
        !is_company_in_spain(parameters))
        return Status::done;
    if (created.date >= 20170101 && parameters.get_parameter_int(vat_report.is_required) != 0 &&
        !create_vat_row(created))
        return Status::failed;
    if (created.date >= 20220101 && parameters.get_parameter_int(basque_report.is_required) != 0)
        return create_basque_row(created);
    return Status::done;
}

} // namespace dictionary
