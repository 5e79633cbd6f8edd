#include "dictionary/concepts/line_tables.hpp"

#include "dictionary/concepts/concept_types.hpp"

#include <algorithm>

namespace dictionary {

namespace {

constexpr LineTable line_tables[] = {
    {type_code::sales_offer, "dvopro", "docide"},
    {type_code::sales_order, "dvppro", "docide"},
    {type_code::sales_delivery, "dvapro", "docide"},
    {type_code::sales_invoice, "dvfpro", "docide"},
    {type_code::purchase_offer, "dcopro", "docide"},
    {type_code::purchase_order, "dcppro", "docide"},
    {type_code::purchase_delivery, "dcapro", "docide"},
    {type_code::purchase_invoice, "dcfpro", "docide"},
    {type_code::accounting_entry, "apu", "asiide"},
    {type_code::warehouse_document, "dmapro", "dmaide"},
    {type_code::analytic_entry, "apa", "conide"},
    {type_code::purchase_planning, "dncpro", "dncide"},
    {type_code::purchase_contract, "ctrpro", "docide"},
    {type_code::requisition, "rqspro", "rqside"},
    {type_code::consumption_report, "hpcpro", "hpcide"},
    {type_code::rental_report, "dmmpro", "dmmide"},
    {type_code::work_certification, "cerpro", "docide"},
    {type_code::rental_contract, "ctapro", "docide"},
    {type_code::provisional_return, "dmppro", "dmpide"},
    {type_code::public_entry, "pasapu", "paside"},
    {type_code::inventory, "inapro", "inaide"},
    {type_code::work_order, "ortpro", "ortide"},
    {type_code::payslip, "nomcon", "nomide"},
};

} // namespace

const LineTable* find_line_table(int type)
{
    auto found = std::ranges::find(line_tables, type, &LineTable::type);
    return found == std::end(line_tables) ? nullptr : found;
}

} // namespace dictionary
