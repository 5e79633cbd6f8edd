#include "business/amounts.hpp"
#include "business/documents/document.hpp"
#include "dictionary/concepts/concept_columns.hpp"

#include <algorithm>

// A customer or supplier may have been chosen by mistake. What it has brought to the document goes with
// it; whatever else stands there was typed by hand, and stays.
namespace business {

using namespace core;

namespace {

// What the former one gives to its documents; what its type does not have is empty.
Read<ColumnValues> read_entity(const Document& document)
{
    database::DbCursor row{document.database()};
    if (dictionary::read_concept_subtype_record(document.database(), document.header.entide, row) != 0)
        return Read<ColumnValues>::failed();
    Cerror_mute lacking_it_is_no_error;
    ColumnValues values{{document.is_sales_side() ? "ageide" : "empide", row.value("ageide")}};
    for (std::string_view column : {"cenide", "almide", "divcod", "eioide"})
        values.set(column, row.value(column));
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
    return values;
}

int remove_surcharges(Document& document)
{
    database::ValueRows brought;
    if (document.database().query_values(
            {"select recide,valpor from entrec where conide=?", document.header.entide}, brought) != 0)
        return -1;
    auto is_brought = [&](const DocumentSurcharge& surcharge) {
        return surcharge.valfij == 0 && std::ranges::any_of(brought, [&](const auto& row) {
                   const double rate = row[1].to_double();
                   return surcharge.recide == row[0].to_int() &&
                          is_same(surcharge.valpor,
                                  is_zero(rate) ? surcharge.concept_value("valpor").to_double() : rate);
               });
    };
    for (int position = static_cast<int>(document.surcharges.size()) - 1; position >= 0; --position)
        if (is_brought(*document.surcharges[position]) && document.delete_surcharge(position) != 0)
            return -1;
    return 0;
}

} // namespace

int Document::forget_entity()
{
    const Read<ColumnValues> entity = read_entity(*this);
    const Read<ColumnValues> terms = payment_terms();
    database::DbCursor row{database_};
    if (!entity || !terms || table().open_by_id(header.ide, row) != 0)
        return -1;
    const Read<ColumnValues> otherwise = values_without_entity(*this, *entity);
    if (!otherwise)
        return -1;
    ColumnValues changes;
    auto forget = [&](std::string_view column, const Cvar& brought) {
        const std::string text = brought.to_text();
        if (text.empty() || text == "0" || row.value(column).to_text() != text)
            return;
        const Cvar* usual = otherwise->find(column);
        changes.set(column, usual ? *usual : brought.type() == Cvar::Type::text ? Cvar{""} : Cvar{0});
    };
    for (const ColumnValues* brought : {&*terms, &*entity})
        for (const auto& [column, value] : *brought)
            if (column != "eioide" && (column != "divcod" || lines.empty())) // prices are in the currency
                forget(column, value);
    if (changes.find("divcod"))
        changes.set("divcam", 0.0);
    if (const int method = entity->find("eioide")->to_int();
        method != 0 && method == header.eioide && set_dispatch_method(0) != 0)
        return -1;
    return save_header(changes) != 0 ? -1 : remove_surcharges(*this);
}

} // namespace business
