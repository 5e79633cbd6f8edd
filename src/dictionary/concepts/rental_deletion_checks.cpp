#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_parts.hpp"
#include "dictionary/concepts/concept_types.hpp"

namespace dictionary {

using namespace core;

namespace {

// What was made of a rental report: an invoice, perhaps with a corrective one, or a work report.
struct Outcome {
    int document;
    int corrective;
    int date;
};

Status read_outcomes(CompanyDatabase& database, int rental_report, int type,
                     std::vector<Outcome>& newest_first)
{
    std::vector<int> documents, correctives, dates;
    if (database.query_lists({"select d.dvfide, d.dvfrecide, d.fecult from dmmdvf d, con c where d.dmmide=? "
                              "and c.ide=d.dvfide and c.tip=? order by d.fecult desc, d.ide desc",
                              rental_report, type},
                             documents, correctives, dates) != 0)
        return Status::failed;
    for (std::size_t row = 0; row < documents.size(); ++row)
        newest_first.push_back({documents[row], correctives[row], dates[row]});
    return Status::done;
}

Verdict refuse(CompanyDatabase& database, int id, std::string_view reason, int rental_report,
               std::string_view obstacle, int other)
{
    error_printf("%s:\n%s \"%s\" %s (%s).", concept_code_and_description(database, id), translate(reason),
                 concept_code_and_description(database, rental_report), translate(obstacle),
                 concept_code_and_description(database, other));
    return Verdict::refused;
}

// The last invoice of a rental report may go, after its corrective one.
Verdict check_invoice(CompanyDatabase& database, int id, int rental_report)
{
    std::vector<Outcome> invoices;
    if (!read_outcomes(database, rental_report, type_code::sales_invoice, invoices))
        return Verdict::failed;
    if (invoices.empty())
        return Verdict::allowed;
    if (invoices.front().document != id)
        return refuse(database, id, "La factura no se puede eliminar porque el parte de alquiler",
                      rental_report, "tiene factura/s con fecha/s posterior/es", invoices.front().document);
    if (invoices.front().corrective == 0)
        return Verdict::allowed;
    error_printf("%s \"%s\".", translate("Antes de eliminar esta factura debe eliminar su rectificativa"),
                 concept_code_and_description(database, invoices.front().corrective));
    return Verdict::refused;
}

// Invoices are corrected from the last one back, and the corrections go the other way round.
Verdict check_corrective_invoice(CompanyDatabase& database, int id, int rental_report)
{
    constexpr std::string_view reason =
        "La factura rectificativa no se puede eliminar porque el parte de alquiler";
    std::vector<Outcome> invoices;
    if (!read_outcomes(database, rental_report, type_code::sales_invoice, invoices))
        return Verdict::failed;
    bool is_older = false;
    for (auto& invoice : invoices) {
        if (invoice.corrective == id)
            is_older = true;
        else if (!is_older && invoice.corrective == 0)
            return refuse(database, id, reason, rental_report, "tiene factura/s con fecha/s posterior/es",
                          invoice.document);
        else if (is_older && invoice.corrective != 0)
            return refuse(database, id, reason, rental_report, "tiene una factura rectificativa anterior",
                          invoice.corrective);
    }
    return Verdict::allowed;
}

template <typename Check>
Verdict check_rental_reports(CompanyDatabase& database, int id, const std::vector<int>& reports, Check check)
{
    for (int report : reports)
        if (Verdict verdict = check(database, id, report); verdict != Verdict::allowed)
            return verdict;
    return Verdict::allowed;
}

Verdict check_report(CompanyDatabase& database, int id, int rental_report)
{
    std::vector<Outcome> reports;
    if (!read_outcomes(database, rental_report, type_code::work_report, reports))
        return Verdict::failed;
    if (reports.empty() ||
        (reports.front().document == id && reports.front().date == concept_date(database, id)))
        return Verdict::allowed;
    return refuse(database, id, "El parte de trabajo no se puede eliminar porque el parte de alquiler",
                  rental_report, "tiene parte/s de trabajo con fecha/s posterior/es",
                  reports.front().document);
}

} // namespace

Verdict check_rental_invoice(CompanyDatabase& database, int id)
{
    std::vector<int> reports;
    if (database.query_int_list({"select dmmide from dmmdvf where dvfide=?", id}, reports) != 0)
        return Verdict::failed;
    if (!reports.empty())
        return check_rental_reports(database, id, reports, check_invoice);
    if (database.query_int_list({"select dmmide from dmmdvf where dvfrecide=?", id}, reports) != 0)
        return Verdict::failed;
    return check_rental_reports(database, id, reports, check_corrective_invoice);
}

Verdict check_work_report(CompanyDatabase& database, int id)
{
    std::vector<int> reports;
    if (database.query_int_list({"select dmmide from dmmdvf where dvfide=?", id}, reports) != 0)
        return Verdict::failed;
    return check_rental_reports(database, id, reports, check_report);
}

} // namespace dictionary
