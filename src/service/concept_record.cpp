#include "service/concept_record.hpp"

#include "core/text/text.hpp"
#include "dictionary/concepts/concept_creation.hpp"
#include "service/transaction.hpp"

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

void update_concept(ApiCommon& api, const ConRecord& record)
{
    database::ColumnValues values{{"tiemod", vti::icalendar{}.to_ole_date()}, {"tex", record.tex}};
    if (!record.res.empty())
        values.set("res", core::str_flatten_lines(record.res));
    if (record.est >= 0)
        values.set("est", record.est);
    api.save_record("con", record.ide, values);
}

int create_concept(ApiCommon& api, ConRecord record)
{
    if (record.tip < 0)
        throw no_concept_type_exception();
    Statement query{"select ide, cod from sercon where tip = ? and emp in (0, ?)", record.tip,
                    api.database().current_company()};
    if (record.seresp != 0)
        query.add(" and seresp = ?", record.seresp);
    if (record.cladef != 0)
        query.add(" and cladef = ?", record.cladef);
    if (!record.serie.empty())
        query.add(" and cod = ?", record.serie);
    vti::ibundle series = read_row_or_throw(api, query, no_series_exception());

    std::string code = record.serie.empty() ? record.cod : record.serie + "*";
    in_transaction(api, [&] {
        record.ide = dictionary::create_concept(api.database(),
                                                {.type = record.tip,
                                                 .code = code.empty() ? series.get_string("cod") + "*" : code,
                                                 .description = core::str_flatten_lines(record.res),
                                                 .date = vti::idate{}.yyyymmdd(),
                                                 .series = series.get_long("ide")});
        check(record.ide == 0 ? -1 : 0);
        update_concept(api, record); // also keeps the summary whole, which creation may shorten
    });
    return record.ide;
}

} // namespace

ConRecord read_concept(ApiCommon& api, int id)
{
    Statement query{"select ide, tip, cod, res, est, tex from con where ide = ?", id};
    vti::ibundle row = read_row_or_throw(api, query, sql_corrupt_exception(query.text));
    if (row.empty())
        throw record_not_found_exception("concepto");
    return {
        .ide = row.get_long("ide"),
        .tip = row.get_long("tip"),
        .cod = row.get_string("cod"),
        .res = row.get_string("res"),
        .est = row.get_long("est", -1),
        .tex = row.get_string("tex"),
    };
}

int save_concept(ApiCommon& api, const ConRecord& record)
{
    ConRecord saved = record;
    if (saved.ide == 0 && !saved.cod.empty())
        saved.ide = api.query_long({"select ide from con where cod = ? and emp = ? and tip = ?", saved.cod,
                                    api.database().current_company(), saved.tip});
    if (saved.ide == 0)
        return create_concept(api, saved);
    update_concept(api, saved);
    return saved.ide;
}

} // namespace service
