#include "business/documents/document_addresses.hpp"

#include "business/stock/product_locks.hpp"
#include "core/dates/date.hpp"
#include "core/error_record.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_delegation.hpp"
#include "dictionary/concepts/concept_lookup.hpp"
#include "dictionary/concepts/concept_types.hpp"

#include <algorithm>

// The work, the cost centre and the warehouse of a document bring one another with them.
namespace business {

using namespace core;

namespace {

// A customer's own VAT holds for all works.
Status renew_vat(Document& document, const Read<int>& former)
{
    Cvar own;
    const int customer = document.header.entide;
    const Read<int> usual = document.usual_vat(customer);
    if (!former || !usual ||
        !dictionary::read_concept_subtype_column(document.database(), customer, "ivaide", own))
        return Status::failed;
    if (*former == *usual || own.to_bool())
        return Status::done;
    return document.replace_vat(*former, *usual) ? document.compute_document_totals() : Status::failed;
}

// A form that somebody chose stays, and so does an account: then only the form follows.
Status renew_payment(Document& document, const Read<ColumnValues>& former)
{
    const Read<ColumnValues> usual = document.usual_payment();
    database::DbCursor row{document.database()};
    if (!former || !usual || !document.table().open_by_id(document.header.ide, row))
        return Status::failed;
    auto form_of = [](const ColumnValues& payment) {
        const Cvar* form = payment.find("pagide");
        return form ? form->to_int() : 0;
    };
    const int form = form_of(*usual);
    if (document.header.pagide != form_of(*former))
        return Status::done;
    const bool is_usual = std::ranges::all_of(*former, [&](const auto& brought) {
        return row.value(brought.column).to_text() == brought.value.to_text();
    });
    if (!is_usual)
        return form == document.header.pagide ? Status::done : document.set_payment_form(form);
    ColumnValues changes;
    for (const auto& [column, brought] : *former) // the right work may bring less
        if (!brought.is_empty())
            changes.set(column, brought.type() == Cvar::Type::text ? Cvar{""} : Cvar{0});
    for (const auto& [column, value] : *usual)
        changes.set(column, value);
    return document.save_header(changes);
}

// The work that goods are bought for says whether they are kept in stock. Those that came before any work was
// chosen stay where they are, and so does a mark that the wrong work did not bring.
Status renew_stock_mark(Document& document, int former_work, int mark)
{
    const bool was_brought =
        former_work != 0 && former_work != document.header.obride &&
        document.header.tipsininv == document.cache().get("obr", "tipsininv", former_work).to_int();
    return (document.lines.empty() || was_brought) && document.header.tipsininv != mark
               ? document.set_stock_mark(mark)
               : Status::done;
}

// A customer's own warehouse comes before that of his work.
Status take_warehouse_of_customer(Document& document)
{
    Cvar own;
    if (!dictionary::read_concept_subtype_column(document.database(), document.header.entide, "almide", own))
        return Status::failed;
    return own.to_bool() && document.header.almide == site_of_work(document)
               ? document.set_warehouse(own.to_int())
               : Status::done;
}

} // namespace

int site_of_work(const Document& document)
{
    auto value = [&](std::string_view table, std::string_view column, int id) {
        return document.cache().get(table, column, id).to_int();
    };
    const int work = document.header.obride;
    const int site = value("obr", "almide", work);
    return site != 0 ? site : value("cen", "almide", value("obr", "cenide", work));
}

Status Document::set_work(int work)
{
    if (!is_loaded())
        return error_text("E0802181272");
    Cvar cost_centre, warehouse, customer, moves_no_stock, agent, uses_agent;
    if (!database_.table("obr").read_by_id(
            work, "cenide,almide,entide,tipsininv,ageide,ageideusa",
            {&cost_centre, &warehouse, &customer, &moves_no_stock, &agent, &uses_agent}))
        return Status::failed;
    return store_change([&] {
        const DocumentHeader former = header;
        const Read<int> former_vat = usual_vat(header.entide);
        const bool is_another = former.obride != work;
        const bool has_customer = is_sales_side() && customer.to_bool();
        const bool keeps_customer = has_customer && customer.to_int() == former.entide;
        const Read<ColumnValues> former_payment = is_another ? usual_payment() : ColumnValues{};
        if ((is_another && moves_stock() && !lock_document_products(database_, type(), header.ide)) ||
            (is_another && former.obride != 0 && !forget_work()))
            return Status::failed;
        if (!set_header_field("obride", work))
            return Status::failed;
        if (cost_centre.to_bool()) {
            if (!set_cost_centre(cost_centre.to_int()))
                return Status::failed;
        } else if (!dictionary::update_concept_work_and_delegation(database_, header.ide, 0, work)) {
            return Status::failed;
        }
        if ((warehouse.to_bool() && !set_warehouse(warehouse.to_int())) ||
            (is_sales_side() && agent.to_bool() && uses_agent.to_bool() &&
             !set_header_field("ageide", agent.to_int())) ||
            (is_another && keeps_customer && !take_warehouse_of_customer(*this)) ||
            (is_another && (!lead_lines(former) || !renew_vat(*this, former_vat))) ||
            (is_another && !renew_payment(*this, former_payment)))
            return Status::failed;
        if (type() == document_type::purchase_delivery)
            return renew_stock_mark(*this, former.obride, moves_no_stock.to_int());
        return has_customer && !keeps_customer ? set_document_entity(customer.to_int()) : Status::done;
    });
}

Status Document::set_cost_centre(int cost_centre)
{
    if (!is_loaded())
        return error_text("E0802181273");
    Cvar account, warehouse;
    if (!database_.table("cen").read_by_id(cost_centre, is_sales_side() ? "ingide,almide" : "gaside,almide",
                                           {&account, &warehouse}))
        return Status::failed;
    ColumnValues changes{{"cenide", cost_centre}};
    if (account.to_bool())
        changes.set("caaide", account.to_int());
    return store_change([&] {
        if (!save_header(changes) || (warehouse.to_int() > 0 && !set_warehouse(warehouse.to_int())))
            return Status::failed;
        return dictionary::update_concept_work_and_delegation(database_, header.ide, cost_centre,
                                                              cost_centre != 0 ? header.obride : 0);
    });
}

Status Document::set_warehouse(int warehouse)
{
    if (!is_loaded())
        return error_text("E0802181274");
    return store_change([&] {
        ColumnValues changes{{"almide", warehouse}};
        return take_delivery_address(warehouse, changes) ? save_header(changes) : Status::failed;
    });
}

Status Document::take_delivery_address(int warehouse, ColumnValues& changes) const
{
    if (warehouse == 0 || parameter("ges_diralm") == 0)
        return Status::done;
    Cvar name, address;
    if (!database_.table("con").read_column(warehouse, "res", name) ||
        !database_.table("alm").read_column(warehouse, "dir", address))
        return Status::failed;
    changes.set("diremp2", name);
    changes.set("dircon2", "");
    changes.set("dirdir2", address);
    return Status::done;
}

Read<ColumnValues> Document::own_defaults() const
{
    const std::string code =
        database_.parameters().get_parameter_text(is_sales_side() ? "fac_almven" : "fac_almcom");
    const Read<int> warehouse =
        dictionary::find_concept_by_code(database_, code, dictionary::type_code::warehouse);
    if (!warehouse)
        return Read<ColumnValues>::failed();
    const auto& user = database_.user();
    return ColumnValues{{"almide", *warehouse},
                        is_sales_side() ? database::ColumnValue{"ageide", user.agent}
                                        : database::ColumnValue{"empide", user.employee}};
}

Status Document::apply_defaults()
{
    if (!is_loaded())
        return error_text("E0802181280");
    return store_change([&] {
        const Read<ColumnValues> defaults = own_defaults();
        const Read<int> bank_type = database_.default_bank_type();
        if (!defaults || !bank_type)
            return Status::failed;
        ColumnValues changes = *defaults;
        changes.set("hor", time_now());
        changes.set("bantipide", *bank_type);
        return take_delivery_address(changes.find("almide")->to_int(), changes)
                   ? save_derived_columns(changes)
                   : Status::failed;
    });
}

} // namespace business
