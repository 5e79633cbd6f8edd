#include "business/line_rules.hpp"

#include "business/accounts/budget_accounting.hpp"
#include "business/accounts/journal_entries.hpp"
#include "business/accounts/payslips.hpp"
#include "business/documents/document.hpp"
#include "business/stock/material_documents.hpp"
#include "dictionary/concepts/concept_deletion.hpp"

#include <algorithm>

namespace business {

using dictionary::ConceptDeletion;

namespace {

int delete_document_lines(CompanyDatabase& database, int, int id, const ConceptDeletion& deletion)
{
    Document document{database};
    if (document.load_document(id) != 0)
        return -1;
    return document.delete_lines(deletion.follows_rules ? Document::PassedOn::refuse
                                                        : Document::PassedOn::release);
}

int delete_accounting_entry(CompanyDatabase& database, int, int id, const ConceptDeletion& deletion)
{
    bool is_thorough = deletion.follows_rules || deletion.minds_references;
    return delete_journal_entry_lines(database, id, is_thorough ? Balances::update : Balances::leave);
}

int delete_analytic_entry(CompanyDatabase& database, int, int id, const ConceptDeletion&)
{
    return delete_analytic_lines(database, id);
}

int delete_material_document(CompanyDatabase& database, int type, int id, const ConceptDeletion&)
{
    return delete_material_lines(database, type, id);
}

int delete_budget_entry(CompanyDatabase& database, int, int id, const ConceptDeletion&)
{
    return delete_budget_entry_lines(database, id);
}

int check_payslip(CompanyDatabase& database, int, int id)
{
    return check_payslip_state(database, id);
}

int delete_payslip(CompanyDatabase& database, int, int id, const ConceptDeletion&)
{
    return revert_payslip_retentions(database, id);
}

// What has to be asked before a concept with lines goes, and how they go.
struct LineRule {
    int type;
    int (*remove)(CompanyDatabase& database, int type, int id, const ConceptDeletion& deletion);
    int (*check)(CompanyDatabase& database, int type, int id) = nullptr;
};

constexpr LineRule line_rules[] = {
    {8, delete_document_lines},
    {9, delete_document_lines},
    {10, delete_document_lines},
    {11, delete_document_lines},
    {12, delete_document_lines},
    {13, delete_document_lines},
    {14, delete_document_lines},
    {15, delete_document_lines},
    {20, delete_accounting_entry},
    {30, delete_material_document},
    {32, delete_analytic_entry},
    {36, delete_material_document},
    {44, delete_document_lines},
    {48, delete_material_document},
    {49, delete_material_document},
    {50, delete_material_document, check_material_document},
    {54, delete_document_lines},
    {55, delete_material_document, check_material_document},
    {56, delete_material_document, check_material_document},
    {76, delete_budget_entry},
    {82, delete_material_document, check_material_document},
    {87, delete_material_document, check_material_document},
    {306, delete_payslip, check_payslip},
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
                return rule && rule->check ? rule->check(database, type, id) : 0;
            },
        .delete_lines =
            [](CompanyDatabase& database, int type, int id, const ConceptDeletion& deletion) {
                const LineRule* rule = find_rule(type);
                return rule ? rule->remove(database, type, id, deletion) : 0;
            },
    });
}

} // namespace business
