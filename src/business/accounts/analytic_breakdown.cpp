#include "business/accounts/analytic_breakdown.hpp"

#include "business/record_freshness.hpp"
#include "dictionary/concepts/concept_checks.hpp"
#include "dictionary/store_all.hpp"

namespace business {

namespace {

using Row = AnalyticBreakdownRow;
constexpr RecordField<Row> fields[] = {
    {"ide", &Row::ide},       {"conide", &Row::conide}, {"apuide", &Row::apuide}, {"cenide", &Row::cenide},
    {"cueide", &Row::cueide}, {"obride", &Row::obride}, {"cencod", &Row::cencod}, {"cenres", &Row::cenres},
    {"cuecod", &Row::cuecod}, {"cueres", &Row::cueres}, {"obrcod", &Row::obrcod}, {"obrres", &Row::obrres},
    {"deb", &Row::deb},       {"hab", &Row::hab},       {"res", &Row::res},       {"tex", &Row::tex},
    {"divide", &Row::divide}, {"divcod", &Row::divcod}, {"divcam", &Row::divcam}, {"divdeb", &Row::divdeb},
    {"divhab", &Row::divhab},
};

constexpr std::string_view seen_columns[] = {"conide", "apuide", "cenide", "cueide", "obride", "deb", "hab"};

Verdict delete_analytic_row(CompanyDatabase& database, int id)
{
    constexpr std::string_view parts[] = {"apadiv"};
    database::TableDefinition table = database.table("apa");
    if (Verdict verdict = table.check_references(id, {}, parts); verdict != Verdict::allowed)
        return verdict;
    return dictionary::verdict_after(table.delete_record(id, {.clear_references = true}));
}

} // namespace

Status AnalyticBreakdown::load(int entry, int line)
{
    rows.clear();
    if (entry == 0 && line == 0)
        return Status::done;
    const database::Readings readings{database_};
    database::Statement query{
        "select l.*,c.cod as cencod,c.res as cenres,a.cod as cuecod,a.res as cueres,o.cod as obrcod,"
        "o.res as obrres,d.ide as divide,d.divcod,d.divcam,d.deb as divdeb,d.hab as divhab from apa l"
        " left join con c on c.ide=l.cenide left join con a on a.ide=l.cueide"
        " left join con o on o.ide=l.obride left join apadiv d on d.apaide=l.ide and d.divcod=?",
        database_.parameters().get_parameter_text("divisa_divbas")};
    if (!readings.status())
        return Status::failed;
    if (line != 0)
        query.add(" where l.apuide=?", line);
    else
        query.add(" where l.conide=?", entry);
    return read_records(database_, query.add(" order by l.pos,l.ide"), rows, fields);
}

Verdict AnalyticBreakdown::delete_row(std::size_t index)
{
    if (index >= rows.size())
        return Verdict::allowed;
    const Row& row = rows[index];
    Verdict verdict = store_all(database_, [&] {
        if (!check_row_is_as_held(database_, "apa", row, fields, seen_columns))
            return Verdict::failed;
        const int entry =
            row.conide != 0 ? row.conide : database_.table("apu").column(row.apuide, "asiide").to_int();
        Verdict open = dictionary::check_open_date(database_, entry);
        return open == Verdict::allowed ? delete_analytic_row(database_, row.ide) : open;
    });
    if (verdict == Verdict::allowed)
        rows.erase(rows.begin() + static_cast<std::ptrdiff_t>(index));
    return verdict;
}

Verdict delete_analytic_lines(CompanyDatabase& database, int entry)
{
    return store_all(database, [&] {
        std::vector<int> rows;
        if (database.query_int_list({"select ide from apa where conide=? order by pos", entry}, rows) != 0)
            return Verdict::failed;
        for (int row : rows)
            if (Verdict verdict = delete_analytic_row(database, row); verdict != Verdict::allowed)
                return verdict;
        return Verdict::allowed;
    });
}

} // namespace business
