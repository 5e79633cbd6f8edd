#include "cube/configuration.hpp"

#include "core/error_record.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"

#include <algorithm>

namespace cube {

using namespace core;

namespace {

enum Step { placing_dimensions = 11, showing_measures };

// The fields of the records of one kind, without that kind.
using Record = std::vector<std::string>;

std::vector<Record> records_of(std::string_view text, char kind, std::size_t fields)
{
    std::vector<Record> records;
    const std::vector<std::string> pieces = split_to_list(text, '~');
    for (std::size_t i = 1; i < pieces.size(); ++i)
        if (Record record = split_to_list(pieces[i], '|', Trim::both_sides);
            !record.empty() && record[0].starts_with(kind) && (fields > 1 || record.size() > 1))
        {
            record.erase(record.begin());
            record.resize(fields);
            records.push_back(std::move(record));
        }
    return records;
}

// The format has no way to quote its separators, and its fields are read without their outer blanks.
std::string as_field(std::string text)
{
    std::ranges::replace_if(
        text, [](char sign) { return sign == '|' || sign == '~'; }, '_');
    return std::string{trim_view(text)};
}

// The whole name of what was written as a field.
std::string name_behind(const std::string& field, const auto& all)
{
    const auto found = std::ranges::find(all, field, [](const auto& one) { return as_field(one.name); });
    return found == all.end() ? field : found->name;
}

int last_number(std::string_view text, char kind, int missing)
{
    const std::vector<Record> records = records_of(text, kind, 1);
    return records.empty() ? missing : text_to_int_plain(records.back()[0]);
}

int place_dimensions(Pivot& pivot, std::string_view text)
{
    std::vector<int> unnamed;
    for (Orientation axis : {vertical, horizontal}) {
        trace_text(axis == vertical ? "Dimensiones verticales:\n" : "Dimensiones horizontales:\n");
        for (int dimension : pivot.placements[axis].dimensions)
            trace_printf("\t%s\n", pivot.dimensions[unnamed.emplace_back(dimension)].name);
    }
    trace_text("Dimensiones requeridas:\n");
    for (const Record& record : records_of(text, 'D', 5)) {
        const int dimension = pivot.find_dimension(name_behind(record[0], pivot.dimensions));
        const int orientation = text_to_int_plain(record[3]);
        trace_printf("\t%s - %ld\n", record[0], orientation);
        if (dimension < 0 || orientation < vertical || orientation > outside)
            return placing_dimensions;
        pivot.move_dimension(dimension, static_cast<Orientation>(orientation));
        pivot.dimensions[dimension].hides_subtotals = text_to_int_plain(record[4]) != 0;
        std::erase(unnamed, dimension);
    }
    for (int dimension : unnamed)
        pivot.move_dimension(dimension, outside);
    return 0;
}

} // namespace

std::string configuration_text(const Pivot& pivot)
{
    std::string text;
    for (Orientation axis : {vertical, horizontal})
        for (int number : pivot.placements[axis].dimensions) {
            const Dimension& dimension = pivot.dimensions[number];
            text +=
                text_printf("~D|%s|%s|%ld|%ld|%ld\r\n", as_field(dimension.name), as_field(dimension.field),
                            dimension.option, +axis, +dimension.hides_subtotals);
        }
    for (const Measure& measure : pivot.measures)
        if (measure.kind != Measure::Kind::base_fact)
            text += text_printf("~C|%s|%d\r\n", as_field(measure.name), +measure.visible);
    return text + text_printf("~V|%ld\r\n~H|%ld\r\n~T|%ld\r\n", pivot.placements[vertical].level,
                              pivot.placements[horizontal].level, +pivot.transposed);
}

int apply_configuration_text(Pivot& pivot, std::string_view text)
{
    if (const int step = place_dimensions(pivot, text); step != 0)
        return step;
    for (const Record& record : records_of(text, 'C', 2)) {
        const int measure = pivot.find_measure(name_behind(record[0], pivot.measures));
        if (measure < 0)
            return showing_measures;
        pivot.measures[measure].visible = text_to_int_plain(record[1]) != 0;
    }
    pivot.transposed = last_number(text, 'T', 0) != 0;
    for (const auto& [axis, kind] : {std::pair{horizontal, 'H'}, {vertical, 'V'}})
        if (const int level = last_number(text, kind, -1); level != -1)
            pivot.placements[axis].expand_to(level);
    return 0;
}

} // namespace cube
