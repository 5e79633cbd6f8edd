#include "business/documents/document.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/taxes.hpp"

#include <algorithm>

namespace business {

using namespace dictionary;

namespace {

int save_and_total(DocumentSurcharge& surcharge, const ColumnValues& values)
{
    return surcharge.document().store_change(
        [&] { return surcharge.save(values) != 0 ? -1 : surcharge.document().compute_document_totals(); });
}

// Where the account of a surcharge comes from (column usacue).
enum class AccountSource { surcharge, entity, entity_by_type };

int account_of_surcharge(const Document& document, const database::DbCursor& concept_row)
{
    CompanyDatabase& database = document.database();
    const int entity = document.header.entide;
    Cvar account;
    switch (static_cast<AccountSource>(concept_row.value("usacue").to_int())) {
    case AccountSource::surcharge:
        return concept_row.value(document.is_sales_side() ? "cuevenide" : "cuecomide").to_int();
    case AccountSource::entity: {
        int kind = concept_row.value("cla").to_int();
        bool is_advance = kind == 2 || kind == 6;
        return database.table(document.is_sales_side() ? "cli" : "prv")
                           .read_column(entity, is_advance ? "cueantide" : "cueretide", account) == 0
                   ? account.to_int()
                   : -1;
    }
    case AccountSource::entity_by_type: {
        int type = concept_row.value("cuetipide").to_int();
        if (type == 0)
            return 0;
        return database.query_scalar(
                   {"select cueide from concue where conide=? and cuetipide=?", entity, type}, account) == 0
                   ? account.to_int()
                   : -1;
    }
    }
    return 0;
}

// Of the surcharge's concept, else as the lines or the document have it.
int vat_of_surcharge(const Document& document, int own_vat)
{
    if (own_vat != 0)
        return own_vat;
    auto line = std::ranges::find_if(document.lines, [](auto& candidate) { return candidate->ivaide != 0; });
    if (line != document.lines.end())
        return (*line)->ivaide;
    if (document.header.ivaide != 0)
        return document.header.ivaide;
    return core::id_or_failure(vat_for_line(document.database(), document.trade(),
                                            {.entity = document.header.entide, .date = document.date()},
                                            document.cache()));
}

} // namespace

int DocumentSurcharge::set_concept(int surcharge, bool as_default)
{
    if (!document_.is_loaded())
        return core::error_text("E0802181291");
    if (ide == 0)
        return 0;
    CompanyDatabase& database = document_.database();
    database::DbCursor row{database};
    if (database.table("rec").open_by_id(surcharge, row) != 0)
        return -1;
    ColumnValues values{{"recide", surcharge}, {"refide", 0}, {"frasupide", 0}};
    int account = 0;
    int vat = 0;
    int kind = 0;
    if (!row.at_end()) {
        kind = row.value("cla").to_int();
        bool has_vat = kind == 0 || kind == 1; // belongs to the taxable base
        account = account_of_surcharge(document_, row);
        vat = has_vat ? vat_of_surcharge(document_, row.value("ivaide").to_int()) : 0;
        if (account < 0 || vat < 0)
            return -1;
        for (std::string_view column : {"valdef", "valpor", "valcan", "valmod"})
            values.set(column, row.value(column));
    }
    values.set("reccla", kind);
    values.set("cueide", account);
    values.set("ivaide", vat);
    if (as_default)
        values.set("valdef", 1);
    return save_and_total(*this, values);
}

int DocumentSurcharge::set_amount(double amount)
{
    if (!document_.is_loaded())
        return core::error_text("E0802181293");
    constexpr int fixed_amount = 2; // valdef
    if (valdef == fixed_amount)
        return save_and_total(*this, {{"valcan", amount}});
    // The base may be typed by hand already.
    const int typed_by_hand = valfij == 0 ? 2 : valfij == 1 ? 3 : valfij;
    return save_and_total(*this, {{"valfij", typed_by_hand}, {"cuo", amount}});
}

int DocumentSurcharge::set_percentage(double rate)
{
    return save_and_total(*this, {{"valpor", rate}});
}

} // namespace business
