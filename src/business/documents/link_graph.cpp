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

int LinkGraph::load(const LineLink& line)
{
    records_ = {{.source = {}, .destination = line}};
    return collect_forward(line, line, false, 1);
}

int LinkGraph::load_from_origin(const LineLink& line, double quantity)
{
    LineLink origin = line;
    if (find_origin(origin) != 0)
        return -1;
    records_ = {{.source = {}, .destination = origin}};
    if (collect_forward(origin, line, false, 1) != 0)
        return -1;
    auto own = std::ranges::find(records_, line, &Record::destination);
    if (own != records_.end())
        own->quantity = quantity;
    return 0;
}

// Follows the sources of a line as far as they still exist.
int LinkGraph::find_origin(LineLink& line) const
{
    LineLink source = line;
    for (int depth = 0; depth <= deepest_link; ++depth) {
        database::ValueRows rows;
        if (database_.query_values({text_printf("select docoritip,docoriide,linoriide from %s where ide=?",
                                                line_table_name(source.type)),
                                    source.line},
                                   rows) != 0)
            return -1;
        if (rows.empty())
            return 0;
        line = source;
        source = {rows[0][0].to_int(), rows[0][1].to_int(), rows[0][2].to_int()};
        if (!is_commercial_document_type(source.type) || source.document == 0 || source.line == 0)
            return 0;
    }
    return refuse_circle();
}

int LinkGraph::collect_forward(const LineLink& source, const LineLink& own_line, bool is_return, int depth)
{
    if (!is_commercial_document_type(source.type) || source.document == 0 || source.line == 0)
        return 0;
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
        return -1;
    for (const auto& row : rows) {
        Record record{.source = source,
                      .destination = {row[0].to_int(), row[1].to_int(), row[2].to_int()},
                      .quantity = row[3].to_double(),
                      .is_split = is_contract && row[4].to_bool()};
        bool returns = is_return || (source == own_line && record.destination.type == source.type);
        if (returns)
            std::swap(record.quantity, record.returned);
        if (std::ranges::find(records_, record.destination, &Record::destination) == records_.end())
            records_.push_back(record);
        if (collect_forward(record.destination, own_line, returns, depth + 1) != 0)
            return -1;
    }
    return 0;
}

bool LinkGraph::is_ancestor(const LineLink& candidate, const LineLink& line) const
{
    auto record = std::ranges::find(records_, line, &Record::destination);
    return line.line != 0 && record != records_.end() &&
           (line == candidate || is_ancestor(candidate, record->source));
}

template <typename Value>
double LinkGraph::sum_of_descendants(const LineLink& line, Value value) const
{
    double sum = 0;
    for (const Record& record : records_)
        if (record.source == line && line.line != 0)
            sum += value(record) + sum_of_descendants(record.destination, value);
    return sum;
}

double LinkGraph::stage_quantity(Stage stage, const LineLink& line, int type_without_returns) const
{
    return sum_of_descendants(line, [&](const Record& record) {
        bool is_ignored_return = record.destination.type == type_without_returns && record.quantity < 0;
        bool counts =
            document_stage(record.destination.type) == stage && !record.is_split && !is_ignored_return;
        return counts ? record.quantity : 0.0;
    });
}

double LinkGraph::own_type_quantity(int type, const LineLink& line) const
{
    return sum_of_descendants(line, [&](const Record& record) {
        if (record.destination.type != type)
            return 0.0;
        return std::abs(record.returned != 0 ? record.returned : std::min(record.quantity, 0.0));
    });
}

} // namespace business
