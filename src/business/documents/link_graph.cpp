#include "business/documents/link_graph.hpp"

#include "core/error_record.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>
#include <cmath>

namespace business {

using namespace core;

namespace {

// No deal is longer. What seems to be goes in a circle.
constexpr int deepest_link = 20;

int refuse_circle()
{
    return error_text(translate("Enlaces recursivos"));
}

} // namespace

core::Read<std::vector<LineLink>> lines_before(CompanyDatabase& database, const LineLink& line)
{
    using Lines = Read<std::vector<LineLink>>;
    std::vector<LineLink> sources;
    LineLink made = line;
    for (int depth = 0; depth <= deepest_link; ++depth) {
        database::ValueRows rows;
        if (database.query_values({text_printf("select docoritip,docoriide,linoriide from %s where ide=?",
                                               line_table_name(made.type)),
                                   made.line},
                                  rows) != 0)
            return Lines::failed();
        if (rows.empty()) {
            if (!sources.empty())
                sources.pop_back();
            return sources;
        }
        made = {rows[0][0].to_int(), rows[0][1].to_int(), rows[0][2].to_int()};
        if (!is_commercial_document_type(made.type) || made.document == 0 || made.line == 0)
            return sources;
        sources.push_back(made);
    }
    refuse_circle();
    return Lines::failed();
}

Status LinkGraph::load(const LineLink& line)
{
    records_.clear();
    return collect(line, 1);
}

bool LinkGraph::leads_to(const LineLink& line) const
{
    return std::ranges::find(records_, line, &Record::destination) != records_.end();
}

Status LinkGraph::collect(const LineLink& source, int depth)
{
    if (!is_commercial_document_type(source.type) || source.document == 0 || source.line == 0)
        return Status::done;
    if (depth > deepest_link)
        return refuse_circle();
    bool is_contract = source.type == document_type::purchase_contract;
    database::ValueRows rows;
    if (database_.query_values(
            {text_printf("select d.docdestip,d.docdeside,d.lindeside,d.can%s from %s d%s"
                         " where d.docproide=? order by d.ide",
                         is_contract ? ",a.splitx" : "", line_table_name(source.type, "des"),
                         is_contract ? " left join ctrproact a on a.ide=d.ctrproactide" : ""),
             source.line},
            rows) != 0)
        return Status::failed;
    for (const auto& row : rows) {
        Record record{.source = source,
                      .destination = {row[0].to_int(), row[1].to_int(), row[2].to_int()},
                      .quantity = row[3].to_double(),
                      .is_split = is_contract && row[4].to_bool()};
        if (!leads_to(record.destination))
            records_.push_back(record);
        if (!collect(record.destination, depth + 1))
            return Status::failed;
    }
    return Status::done;
}

LinkGraph::PassedOn LinkGraph::passed_on(const LineLink& line, Credits credits) const
{
    PassedOn sum;
    std::vector<LineLink> went_on{line}, came_back;
    auto is_among = [](const std::vector<LineLink>& lines, const LineLink& one) {
        return std::ranges::find(lines, one) != lines.end();
    };
    for (const Record& record : records_) { // each after its source
        const bool is_of_return = is_among(came_back, record.source);
        if (!is_of_return && !is_among(went_on, record.source))
            continue;
        const int type = record.destination.type;
        const bool is_ignored_credit =
            credits == Credits::ignored && type == document_type::sales_invoice && record.quantity < 0;
        const bool is_return = is_of_return || is_ignored_credit || type == line.type;
        (is_return ? came_back : went_on).push_back(record.destination);
        if (type == line.type)
            sum.returned += std::abs(record.quantity);
        if (is_return || record.is_split)
            continue;
        const Stage stage = document_stage(type);
        sum.ordered += stage == Stage::order ? record.quantity : 0;
        sum.served += stage == Stage::delivery ? record.quantity : 0;
        sum.invoiced += stage == Stage::invoice ? record.quantity : 0;
    }
    return sum;
}

} // namespace business
