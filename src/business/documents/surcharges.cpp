#include "business/documents/surcharge_amounts.hpp"
#include "core/text/text.hpp"
#include "dictionary/concepts/concept_columns.hpp"

#include <algorithm>

namespace business {

using namespace dictionary;

namespace {

Status save_and_total(DocumentSurcharge& surcharge, const ColumnValues& values)
{
    return surcharge.document().store_change([&] {
        return surcharge.save(values) ? surcharge.document().compute_document_totals() : Status::failed;
    });
}

// Where the account of a surcharge comes from (column usacue).
enum class AccountSource { surcharge, entity, entity_by_type };

Read<int> account_of_surcharge(const Document& document, const database::DbCursor& concept_row)
{
    CompanyDatabase& database = document.database();
    const int entity = document.header.entide;
    switch (static_cast<AccountSource>(concept_row.value("usacue").to_int())) {
    case AccountSource::surcharge:
        return concept_row.value(document.is_sales_side() ? "cuevenide" : "cuecomide").to_int();
    case AccountSource::entity: {
        int kind = concept_row.value("cla").to_int();
        bool is_advance = kind == 2 || kind == 6;
        return database::read_value<int>(
            database,
            {core::text_printf("select %s from %s where ide=?", is_advance ? "cueantide" : "cueretide",
                               document.is_sales_side() ? "cli" : "prv"),
             entity});
    }
    case AccountSource::entity_by_type: {
        int type = concept_row.value("cuetipide").to_int();
        if (type == 0)
            return 0;
        return database::read_value<int>(
            database, {"select cueide from concue where conide=? and cuetipide=?", entity, type});
    }
    }
    return 0;
}

// Of the surcharge's concept, else as the lines or the document have it.
Read<int> vat_of_surcharge(const Document& document, int own_vat)
{
    if (own_vat != 0)
        return own_vat;
    auto line = std::ranges::find_if(document.lines, [](auto& candidate) { return candidate->ivaide != 0; });
    if (line != document.lines.end())
        return (*line)->ivaide;
    if (document.header.ivaide != 0)
        return document.header.ivaide;
    return document.usual_vat(document.header.entide);
}

} // namespace

Status Document::lead_surcharges(int former_vat)
{
    auto has_vat = [](int vat) { return [vat](const auto& line) { return line->ivaide == vat; }; };
    const auto first = std::ranges::find_if_not(lines, has_vat(0));
    if (first == lines.end())
        return Status::done;
    const bool is_only_one = std::ranges::count_if(lines, has_vat(0)) + 1 == std::ssize(lines);
    auto follows = [&](const DocumentSurcharge& surcharge) {
        const int vat = surcharge.ivaide;
        return core::is_one_of(surcharge.reccla, surcharge_class::charge, surcharge_class::discount) &&
               (former_vat != 0 ? vat == former_vat : is_only_one) &&
               (vat == 0 || std::ranges::none_of(lines, has_vat(vat))) &&
               surcharge.concept_value("ivaide").to_int() == 0;
    };
    for (const auto& surcharge : surcharges)
        if (follows(*surcharge) && !surcharge->set_column("ivaide", (*first)->ivaide))
            return Status::failed;
    return Status::done;
}

Read<int> DocumentSurcharge::usual_account() const
{
    database::DbCursor row{document_.database()};
    if (!document_.database().table("rec").open_by_id(recide, row))
        return Read<int>::failed();
    return row.at_end() ? 0 : account_of_surcharge(document_, row);
}

Status DocumentSurcharge::set_concept(int surcharge, bool as_default)
{
    if (!document_.is_loaded())
        return core::error_text("E0802181291");
    if (ide == 0)
        return Status::done;
    CompanyDatabase& database = document_.database();
    database::DbCursor row{database};
    if (!database.table("rec").open_by_id(surcharge, row))
        return Status::failed;
    ColumnValues values{{"recide", surcharge}, {"refide", 0}, {"frasupide", 0}};
    Read<int> account = 0;
    Read<int> vat = 0;
    int kind = 0;
    if (!row.at_end()) {
        kind = row.value("cla").to_int();
        const bool has_vat = core::is_one_of(kind, surcharge_class::charge, surcharge_class::discount);
        account = account_of_surcharge(document_, row);
        if (has_vat)
            vat = vat_of_surcharge(document_, row.value("ivaide").to_int());
        if (!account || !vat)
            return Status::failed;
        for (std::string_view column : {"valdef", "valpor", "valcan", "valmod"})
            values.set(column, row.value(column));
    }
    values.set("reccla", kind);
    values.set("cueide", *account);
    values.set("ivaide", *vat);
    if (as_default)
        values.set("valdef", 1);
    return save_and_total(*this, values);
}

Status DocumentSurcharge::set_amount(double amount)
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

Status DocumentSurcharge::set_percentage(double rate)
{
    return save_and_total(*this, {{"valpor", rate}});
}

} // namespace business
