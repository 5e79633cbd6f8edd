/*
 * Reads and saves rows of table con. Saving looks for an existing row, first by id and then by
 * code, company and type; it updates the row it finds, or else picks a numbering series from
 * sercon and has the dictionary create the concept. Reading converts the stored integer dates and
 * times and leaves the other fields to from_bundle, which also takes over the fields of requests.
 */
#include "service/concept_record.hpp"

#include "business/documents/document.hpp"
#include "core/text/text.hpp"
#include "dictionary/concepts/concept_creation.hpp"
#include "variant/json_format.hpp"

namespace service {

namespace {

// The error says what could not be read, not why.
vti::ibundle read_row_or_throw(ApiCommon& api, const Statement& query, const coded_exception& error)
{
    try {
        return api.read_row(query);
    } catch (const coded_exception&) {
        throw error;
    }
}

vti::idate date_in(const vti::ibundle& row, std::string_view column)
{
    int date = row.get_long(column);
    // A stored 0 stands for no date and becomes the first day of 1970, which to_column_values
    // turns back into 0 for fecbaj. Any other number is taken apart by digits: 20240131 is 31
    // January 2024.
    return date == 0 ? vti::idate{vti::icalendar::epoch()} : vti::idate::from_yyyymmdd(date);
}

// Older databases keep it as a number of days.
vti::icalendar moment_in(const vti::ibundle& row, std::string_view column)
{
    if (const double* days = row.get(column).get_if<double>())
        return vti::icalendar::from_ole_date(*days);
    return row.get_date(column, vti::icalendar::none());
}

// Works on the stored concept, which is why create_concept calls it after the record's own values
// are written.
void apply_document_defaults(ApiCommon& api, int id)
{
    business::Document document{api.database()};
    check(document.load_document(id));
    check(document.apply_defaults());
}

int create_concept(ApiCommon& api, ConRecord record)
{
    if (record.tip < 0)
        throw no_concept_type_exception();
    // Series of company 0 are accepted beside those of the current company. The filters below
    // narrow the choice only for fields that are set.
    Statement query{"select ide, cod from sercon where tip = ? and emp in (0, ?)", record.tip,
                    api.database().current_company()};
    if (record.seresp != 0)
        query.add(" and seresp = ?", record.seresp);
    if (record.cladef != 0)
        query.add(" and cladef = ?", record.cladef);
    if (!record.serie.empty())
        query.add(" and cod = ?", record.serie);
    vti::ibundle series = read_row_or_throw(api, query, no_series_exception());

    // With serie "FAC" the code passed on is "FAC*". Without a serie the record's own cod is used,
    // and when that is empty too, the cod of the series found above with "*" behind it.
    std::string code = record.serie.empty() ? record.cod : record.serie + "*";
    const core::Read<int> created = dictionary::create_concept(
        api.database(), {.type = record.tip,
                         .code = code.empty() ? series.get_string("cod") + "*" : code,
                         .description = core::str_flatten_lines(record.res),
                         .date = vti::idate{}.yyyymmdd(),
                         .series = series.get_long("ide")});
    check(created);
    record.ide = *created;
    // Also keeps the summary whole, which creation may shorten.
    api.save_record("con", record.ide, record.update_column_values());
    if (record.takes_document_defaults)
        apply_document_defaults(api, record.ide);
    return record.ide;
}

} // namespace

void ConRecord::from_bundle(const vti::ibundle& bundle, const Keys& keys)
{
    // With keys {{"res", "summary"}} the field res is read from "summary", while the others keep
    // their own names. Each current value serves as the default, so an absent field changes
    // nothing.
    auto key_for = [&](std::string_view field) { return keys.contains(field) ? keys.at(field) : field; };
    ide = bundle.get_long(key_for("ide"), ide);
    tip = bundle.get_long(key_for("tip"), tip);
    cod = bundle.get_string(key_for("cod"), cod);
    res = core::str_flatten_lines(bundle.get_string(key_for("res"), res));
    est = bundle.get_long(key_for("est"), est);
    tex = bundle.get_string(key_for("tex"), tex);
    serie = bundle.get_string(key_for("serie"), serie);
}

vti::ibundle ConRecord::to_bundle() const
{
    return {{"ide", ide},
            {"emp", emp},
            {"tip", tip},
            {"cod", cod},
            {"res", res},
            {"est", est},
            {"fecalt", fecalt},
            {"horalt", horalt},
            {"fecbaj", fecbaj},
            {"serie", serie},
            {"tex", vti::ibinary{tex}}};
}

std::string ConRecord::to_json_text() const
{
    return vti::JsonFormat{}.write(to_bundle());
}

database::ColumnValues ConRecord::to_column_values() const
{
    bool never_leaves = fecbaj.compare(vti::icalendar::epoch()) == 0;
    database::ColumnValues values{
        {"emp", emp},
        {"tip", tip},
        {"cod", cod},
        {"res", core::str_flatten_lines(res)},
        {"est", est},
        {"fec", fecalt.yyyymmdd()},
        {"hor", horalt.hhmmss()},
        {"fecbaj", never_leaves ? 0 : fecbaj.yyyymmdd()},
        {"tiemod", tiemod.to_ole_date()},
        {"tex", tex},
        {"serie", serie},
    };
    // An id of 0 means that the record has no row yet, so the column is left out.
    if (ide != 0)
        values.set("ide", ide);
    return values;
}

database::ColumnValues ConRecord::update_column_values() const
{
    // Unlike res and est below, tex has no value that means "leave it alone": an empty one is
    // written too and clears the stored text.
    database::ColumnValues values{{"tiemod", vti::icalendar{}.to_ole_date()}, {"tex", tex}};
    if (!res.empty())
        values.set("res", core::str_flatten_lines(res));
    if (est >= 0)
        values.set("est", est);
    return values;
}

ConRecord read_concept(ApiCommon& api, int id)
{
    Statement query{
        "select ide, emp, tip, cod, res, est, tex, fec, hor, fecbaj, tiemod, serie from con where ide = ?",
        id};
    vti::ibundle row = read_row_or_throw(api, query, sql_corrupt_exception(query.text));
    if (row.empty())
        throw record_not_found_exception("concepto");
    ConRecord record{
        .emp = row.get_long("emp"),
        .fecalt = date_in(row, "fec"),
        .horalt = vti::itime::from_hhmmss(row.get_long("hor")),
        .fecbaj = date_in(row, "fecbaj"),
        .tiemod = moment_in(row, "tiemod"),
    };
    // Fills the fields that were not set above. No keys are needed, since the columns bear the
    // names of the fields.
    record.from_bundle(row);
    return record;
}

int save_concept(ApiCommon& api, const ConRecord& record)
{
    int id = record.ide;
    api.in_transaction([&] {
        // Without an id, a code that the company already uses for this type leads to that row, so
        // saving the same record twice updates it the second time. If the id is still 0
        // afterwards, a concept is created.
        if (id == 0 && !record.cod.empty())
            id = api.query_long({"select ide from con where cod = ? and emp = ? and tip = ?", record.cod,
                                 api.database().current_company(), record.tip});
        id =
            id == 0 ? create_concept(api, record) : api.save_record("con", id, record.update_column_values());
    });
    return id;
}

} // namespace service
