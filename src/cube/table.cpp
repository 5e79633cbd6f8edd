/*
 * Presents a PivotView as a grid of cells that are worked out anew on each request and not kept. A
 * request to at falls into the corner, the row headings, the column headings or the values, and
 * heading serves both axes. The view and its pivot are held by reference and must outlive the
 * table. The sizes are fixed on construction, so a table made before the pivot is transposed no
 * longer fits it.
 */
#include "cube/table.hpp"

#include "canvas/types.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"

namespace cube {

namespace {

// Three dimensions need three levels side by side, but one level in a tree, where indents tell
// them apart. No dimensions give 0 in both cases.
int levels_of(const Placement& placement)
{
    return std::min(static_cast<int>(placement.dimensions.size()), placement.is_tree ? 1 : INT32_MAX);
}

} // namespace

// The extra heading row is for the names of the measures, and one heading column stays even
// without row dimensions, to hold "Total". With 2 heading columns, 5 lines and 3 measures there
// are 2 + 5 * 3 = 17 columns. The heading sizes must stay declared before rows and columns, which
// are computed from them.
Table::Table(const PivotView& view)
    : heading_rows(levels_of(view.pivot().placements[view.pivot().of_columns()]) + 1)
    , heading_columns(std::max(levels_of(view.pivot().placements[view.pivot().of_rows()]), 1))
    , rows(heading_rows + static_cast<int>(view.rows().lines.size()))
    , columns(canvas::saturated(heading_columns + std::ssize(view.columns().lines) *
                                                      std::max<long>(std::ssize(view.measures()), 1)))
    , view_(view)
    , pivot_(view.pivot())
{
}

TableCell Table::at(int row, int column) const
{
    const bool names_measures = row == heading_rows - 1;
    if (row < heading_rows && column < heading_columns)
        return {.text = names_measures                  ? dimension_names(pivot_.of_rows(), column)
                        : column == heading_columns - 1 ? dimension_names(pivot_.of_columns(), row)
                                                        : "",
                .is_total = true};
    if (column < heading_columns)
        return heading(view_.rows(), pivot_.of_rows(), row - heading_rows, column);

    const std::vector<int>& measures = view_.measures();
    const auto [line, place] =
        std::div(column - heading_columns, std::max(static_cast<int>(measures.size()), 1));
    if (row < heading_rows - 1) {
        TableCell cell = heading(view_.columns(), pivot_.of_columns(), line, row);
        // One heading spans all the measures of its line, so only the first of their columns shows
        // it.
        cell.repeats |= place != 0;
        return cell;
    }
    const int across = view_.columns().lines[line];
    TableCell cell{.is_heading = names_measures, .is_total = view_.columns().nodes[across].is_open};
    if (measures.empty())
        return cell;
    if (names_measures) {
        cell.text = pivot_.measures[measures[place]].name;
        return cell;
    }
    const int down = view_.rows().lines[row - heading_rows];
    cell.is_total |= view_.rows().nodes[down].is_open;
    if (!hides_sums(view_.rows(), pivot_.of_rows(), down) &&
        !hides_sums(view_.columns(), pivot_.of_columns(), across))
        cell.number = view_.value(down, across, measures[place]);
    cell.text = cell.number ? core::double_to_text_grouped(*cell.number, 2) : "";
    return cell;
}

// In a tree an open member keeps its line without its totals.
bool Table::hides_sums(const AxisView& lines, Orientation axis, int node) const
{
    // The grand total at node 0 stays, and testing it first keeps depth - 1 from becoming -1.
    return node != 0 && lines.nodes[node].is_open &&
           (pivot_.totals_off ||
            pivot_.dimensions[pivot_.placements[axis].dimensions[lines.nodes[node].depth - 1]]
                .hides_subtotals);
}

TableCell Table::heading(const AxisView& lines, Orientation axis, int line, int level) const
{
    const Placement& placement = pivot_.placements[axis];
    const AxisView::Node& own = lines.nodes[lines.lines[line]];
    const int depth = placement.is_tree ? std::max(own.depth, 1) : level + 1;
    // The line belongs to a node above this level. For an open node of depth 1 among three levels,
    // level 0 shows the member, level 1 "Total" and level 2 nothing. A closed member leaves its
    // deeper levels blank.
    if (depth > own.depth)
        return {.text =
                    depth == own.depth + 1 && (own.is_open || own.depth == 0) ? core::translate("Total") : "",
                .is_total = own.is_open};
    const int node = lines.ancestor(lines.lines[line], depth);
    const Member& member =
        pivot_.dimensions[placement.dimensions[depth - 1]].members[lines.nodes[node].member];
    // Repeats are found by node and not by member, so the same member under another parent gets
    // its own heading. Members of the last dimension have nothing below them and so no opener.
    return {.text = shown_text(member),
            .number =
                member.is_number ? std::optional{core::text_to_double_plain(member.text)} : std::nullopt,
            .is_total = placement.is_tree && own.is_open,
            .repeats = !placement.is_tree && line > 0 && lines.ancestor(lines.lines[line - 1], depth) == node,
            .indent = placement.is_tree ? depth - 1 : 0,
            .opener = depth == std::ssize(placement.dimensions) ? TableCell::Opener::none
                      : lines.nodes[node].is_open               ? TableCell::Opener::open
                                                                : TableCell::Opener::closed,
            .axis = axis,
            .node = node};
}

std::string Table::dimension_names(Orientation axis, int level) const
{
    const Placement& placement = pivot_.placements[axis];
    std::string names;
    // A tree has one heading level for all its dimensions, so their names are joined there.
    for (int i = 0; i < std::ssize(placement.dimensions); ++i)
        if (placement.is_tree || i == level)
            names += (names.empty() ? "" : " / ") + pivot_.dimensions[placement.dimensions[i]].name;
    return names;
}

std::vector<std::string> Table::captions() const
{
    std::vector<std::string> lines;
    if (!pivot_.title.empty())
        lines.push_back(pivot_.title);
    for (int dimension : pivot_.placements[outside].dimensions)
        if (pivot_.dimensions[dimension].chosen != all_members)
            lines.push_back(chosen_member_text(pivot_.dimensions[dimension]));
    return lines;
}

std::string shown_text(const Member& member)
{
    return member.text.empty() ? core::translate("(vacío)") : member.text;
}

std::string chosen_member_text(const Dimension& dimension)
{
    return dimension.name + ": " +
           (dimension.chosen == all_members ? core::translate("(Todos)")
                                            : shown_text(dimension.members[dimension.chosen]));
}

} // namespace cube
