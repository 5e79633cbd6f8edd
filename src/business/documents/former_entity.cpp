#include "business/amounts.hpp"
#include "business/documents/document_addresses.hpp"
#include "core/temporarily.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/taxes.hpp"

#include <algorithm>

// A customer, a supplier or a work may have been chosen by mistake. What it has brought to the document goes
// with it; whatever else stands there was typed by hand, and stays.
namespace business {

using namespace core;

namespace {

// What the former one gives to its documents; what its type does not have is empty.
Read<ColumnValues> read_entity(const Document& document)
{
    database::DbCursor row{document.database()};
    if (!dictionary::read_concept_subtype_record(document.database(), document.header.entide, row))
        return Read<ColumnValues>::failed();
    ColumnValues values;
    {
        Cerror_mute lacking_it_is_no_error;
        values.set(document.is_sales_side() ? "ageide" : "empide", row.value("ageide"));
        for (std::string_view column : {"cenide", "almide", "divcod", "eioide", "ivaide", "prodef"})
            values.set(column, row.value(column));
    }
    if (!document.take_delivery_address(values.find("almide")->to_int(), values))
        return Read<ColumnValues>::failed();
    return values;
}

// What the header would have without it: the usual values, or those of the cost centre and the work.
Read<ColumnValues> values_without_entity(const Document& document, const ColumnValues& entity)
{
    Read<ColumnValues> defaults = document.own_defaults();
    if (!defaults)
        return defaults;
    ColumnValues values = *defaults;
    const DocumentHeader& header = document.header;
    auto take = [&](std::string_view table, std::string_view column, int id) {
        if (Cvar value = document.cache().get(table, column, id); value.to_bool())
            values.set(column, value);
    };
    if (header.cenide != entity.find("cenide")->to_int())
        take("cen", "almide", header.cenide);
    for (std::string_view column : {"cenide", "almide"})
        take("obr", column, header.obride);
    if (document.is_sales_side() && document.cache().get("obr", "ageideusa", header.obride).to_bool())
        take("obr", "ageide", header.obride);
    if (!document.take_delivery_address(values.find("almide")->to_int(), values))
        return Read<ColumnValues>::failed();
    return values;
}

// The product that its documents begin with, unless somebody has entered a quantity.
Status remove_default_product(Document& document, int product)
{
    if (product == 0)
        return Status::done;
    for (int position = 0; position < std::ssize(document.lines); ++position) {
        const DocumentLine& line = *document.lines[position];
        if (line.proide != product || !is_zero(line.can))
            continue;
        const Read<bool> went_on = line.has_destinations();
        if (!went_on.was_read())
            return Status::failed;
        if (!*went_on)
            return status_after(document.check_line_delete(position, Document::PassedOn::refuse));
    }
    return Status::done;
}

Status take_usual_vat(Document& document)
{
    const core::Read<int> former = dictionary::vat_for_line(
        document.database(), document.trade(), {.entity = document.header.entide, .date = document.date()},
        document.cache());
    const core::Read<int> usual = document.usual_vat(0);
    return former && usual ? document.replace_vat(*former, *usual) : Status::failed;
}

Status remove_surcharges(Document& document)
{
    database::ValueRows brought;
    if (document.database().query_values(
            {"select recide,valpor from entrec where conide=?", document.header.entide}, brought) != 0)
        return Status::failed;
    auto is_brought = [&](const DocumentSurcharge& surcharge) {
        return surcharge.valfij == 0 && std::ranges::any_of(brought, [&](const auto& row) {
                   const double rate = row[1].to_double();
                   return surcharge.recide == row[0].to_int() &&
                          is_same(surcharge.valpor,
                                  is_zero(rate) ? surcharge.concept_value("valpor").to_double() : rate);
               });
    };
    for (int position = static_cast<int>(document.surcharges.size()) - 1; position >= 0; --position)
        if (is_brought(*document.surcharges[position]) && !document.delete_surcharge(position))
            return Status::failed;
    return Status::done;
}

// Goods that were to go to the site of a work go to where the customer receives them, or to the warehouse
// that the document has now.
Status leave_site(const Document& document, int site, bool is_warehouse_of_entity, ColumnValues& changes)
{
    ColumnValues address;
    if (!document.take_delivery_address(site, address))
        return Status::failed;
    const Cvar* of_site = address.find("dirdir2");
    if (!of_site || of_site->to_text() != document.header.dirdir2)
        return Status::done;
    for (std::string_view column : {"diremp2", "dircon2", "dirdir2"})
        changes.set(column, "");
    const int customer = document.is_sales_side() ? document.header.entide : 0;
    return customer != 0 && !is_warehouse_of_entity
               ? take_customer_address(document, customer, AddressBlock::delivery, changes)
               : document.take_delivery_address(changes.find("almide")->to_int(), changes);
}

} // namespace

Status Document::replace_vat(int former, int usual)
{
    const Temporarily totals_follow{computes_totals, false};
    for (const auto& line : lines) {
        const int own = line->product_vat();
        if (line->ivaide == former && !line->set_vat(own != 0 ? own : usual, true))
            return Status::failed;
    }
    return Status::done;
}

Status Document::forget_entity(int next_vat)
{
    const Read<ColumnValues> entity = read_entity(*this);
    const Read<ColumnValues> payment = usual_payment();
    database::DbCursor row{database_};
    if (!entity || !payment || !table().open_by_id(header.ide, row))
        return Status::failed;
    const Read<ColumnValues> otherwise = values_without_entity(*this, *entity);
    if (!otherwise || !remove_default_product(*this, entity->find("prodef")->to_int()) ||
        (next_vat == 0 && entity->find("ivaide")->to_bool() && !take_usual_vat(*this)))
        return Status::failed;
    ColumnValues changes;
    auto forget = [&](std::string_view column, const Cvar& brought) {
        const std::string text = brought.to_text();
        if (text.empty() || text == "0" || row.value(column).to_text() != text)
            return;
        const Cvar* usual = otherwise->find(column);
        changes.set(column, usual ? *usual : brought.type() == Cvar::Type::text ? Cvar{""} : Cvar{0});
    };
    for (const auto& [column, value] : *payment)
        forget(column, value);
    for (std::string_view column : {"ageide", "empide", "cenide", "almide", "diremp2", "dirdir2"})
        if (const Cvar* brought = entity->find(column))
            forget(column, *brought);
    if (lines.empty()) // else their prices are in the currency
        forget("divcod", *entity->find("divcod"));
    if (changes.find("divcod"))
        changes.set("divcam", 0.0);
    if (const int method = entity->find("eioide")->to_int();
        method != 0 && method == header.eioide && !set_dispatch_method(0))
        return Status::failed;
    return save_header(changes) ? remove_surcharges(*this) : Status::failed;
}

// Then the header has what its customer or supplier gives, or the usual.
Status Document::forget_work()
{
    const Read<ColumnValues> entity = read_entity(*this);
    const Read<ColumnValues> defaults = own_defaults();
    if (!entity || !defaults)
        return Status::failed;
    auto of_work = [&](std::string_view column) { return cache_.get("obr", column, header.obride).to_int(); };
    const int cost_centre = of_work("cenide");
    const int site = site_of_work(*this);
    ColumnValues changes;
    auto forget = [&](std::string_view column, int held, int brought) {
        if (brought == 0 || held != brought)
            return;
        const Cvar* usual = entity->find(column);
        if (!usual || !usual->to_bool())
            usual = defaults->find(column);
        changes.set(column, usual ? usual->to_int() : 0);
    };
    forget("cenide", header.cenide, cost_centre);
    forget("almide", header.almide, site);
    if (is_sales_side() && of_work("ageideusa") != 0)
        forget("ageide", header.ageide, of_work("ageide"));
    if (changes.find("cenide"))
        changes.set("caaide", 0);
    if (is_sales_side() && header.ctride != 0 &&
        cache_.get("obrctr", "obride", header.ctride).to_int() == header.obride)
        for (std::string_view column : {"ctride", "expide"})
            changes.set(column, 0);
    if (changes.find("almide") && !leave_site(*this, site, entity->find("almide")->to_bool(), changes))
        return Status::failed;
    return save_header(changes);
}

} // namespace business
