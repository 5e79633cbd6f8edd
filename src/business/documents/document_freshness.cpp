#include "business/documents/document_freshness.hpp"

#include "business/documents/document_fields.hpp"
#include "business/record_freshness.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/concepts/concept_columns.hpp"

#include <algorithm>
#include <map>

namespace business {

using namespace core;

namespace {

// Not what other documents write here, such as states, served quantities and average prices.
constexpr std::string_view header_columns[] = {"cla",    "tipalq", "entide", "ivareq", "obride", "tipsininv",
                                               "divcod", "divcam", "impbru", "totbas", "totiva", "totpag"};
constexpr std::string_view line_columns[] = {"proide", "almide", "lintip", "can",       "dias",     "tar",
                                             "tardiv", "dto",    "pre",    "tot",       "totdiv",   "ivaide",
                                             "ivacuo", "reqcuo", "cuoman", "totimpret", "imppropar"};
constexpr std::string_view surcharge_columns[] = {"recide", "reccla", "valdef", "valpor", "valcan",
                                                  "valfij", "bas",    "cuo",    "ivaide"};

// What earlier certifications write here is taken over, since the totals need it. The line before one is
// another when its certification was deleted, and somebody may have typed what came before.
constexpr std::string_view renewed_columns[] = {"canorilin", "canoriant", "imporiant", "impproant",
                                                "impproori", "totproori", "totprcori"};

bool is_among(std::span<const std::string_view> columns, std::string_view column)
{
    return std::ranges::find(columns, column) != columns.end();
}

// Holds records against their rows, in those of the columns that the type of document has.
template <typename Record>
class Comparison {
public:
    Comparison(const Document& document, RecordFields<Record> fields,
               std::span<const std::string_view> columns)
        : document_(document)
    {
        for (const RecordField<Record>& field : fields)
            if (field.types.has(document.type()) &&
                (is_among(columns, field.column) || is_among(renewed_columns, field.column)))
                fields_.push_back(field);
    }

    // Each row begins with its id.
    Status read(std::string_view table_suffix, std::string_view key, database::ValueRows& rows) const
    {
        std::string columns = "ide";
        for (const RecordField<Record>& field : fields_)
            columns.append(",").append(field.column);
        return document_.database().query_values(
            {text_printf("select %s from %s where %s=?", columns, document_.table_name(table_suffix), key),
             document_.header.ide},
            rows);
    }

    bool agree(Record& record, std::span<const Cvar> row) const
    {
        for (std::size_t index = 0; index < fields_.size(); ++index)
            if (is_among(renewed_columns, fields_[index].column))
                fields_[index].take(record, row[index + 1]);
            else if (!agrees(record, fields_[index], row[index + 1]))
                return false;
        return true;
    }

    template <typename Part>
    bool all_agree(const std::vector<std::unique_ptr<Part>>& parts, const database::ValueRows& rows) const
    {
        std::map<int, std::span<const Cvar>> by_id;
        for (const auto& row : rows)
            by_id[row[0].to_int()] = row;
        return std::ranges::all_of(
            parts, [&](auto& part) { return by_id.contains(part->ide) && agree(*part, by_id[part->ide]); });
    }

private:
    const Document& document_;
    std::vector<RecordField<Record>> fields_;
};

} // namespace

Status check_is_as_stored(Document& document)
{
    if (!document.is_loaded())
        return Status::done;
    const Comparison header{document, header_fields, header_columns};
    const Comparison lines{document, line_fields, line_columns};
    const Comparison surcharges{document, surcharge_fields, surcharge_columns};
    database::ValueRows header_rows, line_rows, surcharge_rows;
    if (!header.read("", "ide", header_rows) || !lines.read("pro", "docide", line_rows) ||
        !surcharges.read("rec", "docide", surcharge_rows))
        return Status::failed;
    // Also those that `source_lines` left out: totals need them all.
    const bool has_new_rows =
        line_rows.size() > document.lines.size() || surcharge_rows.size() > document.surcharges.size();
    // Without its row a document still has its lines.
    if (!has_new_rows && (header_rows.empty() || header.agree(document.header, header_rows.front())) &&
        lines.all_agree(document.lines, line_rows) &&
        surcharges.all_agree(document.surcharges, surcharge_rows))
        return Status::done;
    return error_printf("%s\n\n%s",
                        translate("El documento ha cambiado desde que se cargó. Debe cargarlo de nuevo"),
                        dictionary::concept_code_and_description(document.database(), document.header.ide));
}

} // namespace business
