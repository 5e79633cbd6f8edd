#include "business/line_rules.hpp"

#include "business/accounts/analytic_breakdown.hpp"
#include "business/accounts/budget_accounting.hpp"
#include "business/accounts/journal_entries.hpp"
#include "business/accounts/payslips.hpp"
#include "business/documents/document.hpp"
#include "business/documents/document_locks.hpp"
#include "business/stock/material_documents.hpp"
#include "dictionary/concepts/concept_deletion.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/store_all.hpp"

#include <algorithm>

namespace business {

using core::verdict_after;
using dictionary::ConceptDeletion;
namespace type_code = dictionary::type_code;

namespace {

Verdict delete_document_lines(CompanyDatabase& database, int type, int id, const ConceptDeletion& deletion)
{
    Document document{database};
    if (!lock_with_sources(database, type, id) || !document.load_document(id))
        return Verdict::failed;
    return document.delete_lines(deletion.follows_rules ? Document::PassedOn::refuse
                                                        : Document::PassedOn::release);
}

Verdict delete_accounting_entry(CompanyDatabase& database, int, int id, const ConceptDeletion& deletion)
{
    bool is_thorough = deletion.follows_rules || deletion.minds_references;
    return delete_journal_entry_lines(database, id, is_thorough ? Balances::update : Balances::leave);
}

Verdict delete_analytic_entry(CompanyDatabase& database, int, int id, const ConceptDeletion&)
{
    return delete_analytic_lines(database, id);
}

Verdict delete_material_document(CompanyDatabase& database, int type, int id, const ConceptDeletion&)
{
    return delete_material_lines(database, type, id);
}

Verdict delete_budget_entry(CompanyDatabase& database, int, int id, const ConceptDeletion&)
{
    return delete_budget_entry_lines(database, id);
}

Verdict check_payslip(CompanyDatabase& database, int, int id)
{
    return check_payslip_state(database, id);
}

Verdict delete_payslip(CompanyDatabase& database, int, int id, const ConceptDeletion&)
{
    return verdict_after(revert_payslip_retentions(database, id));
}

// What has to be asked before a concept with lines goes, and how they go.
struct LineRule {
    int type;
    Verdict (*remove)(CompanyDatabase& database, int type, int id, const ConceptDeletion& deletion);
    Verdict (*check)(CompanyDatabase& database, int type, int id) = nullptr;
};

constexpr LineRule line_rules[] = {
    {document_type::sales_offer, delete_document_lines},
    {document_type::sales_order, delete_document_lines},
    {document_type::sales_delivery, delete_document_lines},
    {document_type::sales_invoice, delete_document_lines},
    {document_type::purchase_offer, delete_document_lines},
    {document_type::purchase_order, delete_document_lines},
    {document_type::purchase_delivery, delete_document_lines},
    {document_type::purchase_invoice, delete_document_lines},
    {type_code::accounting_entry, delete_accounting_entry},
    {type_code::warehouse_document, delete_material_document},
    {type_code::analytic_entry, delete_analytic_entry},
    {type_code::purchase_planning, delete_material_document},
    {document_type::purchase_contract, delete_document_lines},
    {type_code::requisition, delete_material_document},
    {type_code::consumption_report, delete_material_document},
    {type_code::rental_report, delete_material_document, check_material_document},
    {document_type::work_certification, delete_document_lines},
    {type_code::rental_contract, delete_material_document, check_material_document},
    {type_code::provisional_return, delete_material_document, check_material_document},
    {type_code::public_entry, delete_budget_entry},
    {type_code::inventory, delete_material_document, check_material_document},
    {type_code::work_order, delete_material_document, check_material_document},
    {type_code::payslip, delete_payslip, check_payslip},
};

const LineRule* find_rule(int type)
{
    auto rule = std::ranges::find(line_rules, type, &LineRule::type);
    return rule == std::end(line_rules) ? nullptr : rule;
}

} // namespace

void install_line_rules()
{
    dictionary::set_line_rules({
        .check_lines =
            [](CompanyDatabase& database, int type, int id) {
                const LineRule* rule = find_rule(type);
                return rule && rule->check ? rule->check(database, type, id) : Verdict::allowed;
            },
        .delete_lines =
            [](CompanyDatabase& database, int type, int id, const ConceptDeletion& deletion) {
                const LineRule* rule = find_rule(type);
                return rule ? rule->remove(database, type, id, deletion) : Verdict::allowed;
            },
        .run_deletion =
            [](CompanyDatabase& database, int type, const std::function<Verdict()>& transaction) {
                return type == type_code::public_entry ? run_budget_deletion(database, transaction)
                                                       : transaction();
            },
    });
}

} // namespace business
