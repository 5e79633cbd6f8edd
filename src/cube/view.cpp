/*
 * Groups the cells of a pivot into a tree of members for each axis and adds up the measures for
 * each pair of nodes that occurs. The constructor does all of this: descend finds or makes the
 * nodes of a cell, the sums are added for them, and add_lines then puts the nodes in the order of
 * display. After that value only looks up sums and evaluates formulas. Nodes are indices into
 * nodes, where 0 is the root.
 */
#include "cube/view.hpp"

#include "core/error_record.hpp"

#include <algorithm>
#include <cmath>

namespace cube {

namespace {

std::uint64_t pair_key(int first, int second)
{
    // The second number is narrowed to 32 bits first, since a negative one would otherwise spread
    // its sign over the half of the first.
    return static_cast<std::uint64_t>(first) << 32 | static_cast<std::uint32_t>(second);
}

} // namespace

MemberPath AxisView::path_of(int node) const
{
    MemberPath path(nodes[node].depth);
    // Filled from the end: member 7 under member 3 gives {3, 7}, and the root an empty path.
    for (; node != 0; node = nodes[node].parent)
        path[nodes[node].depth - 1] = nodes[node].member;
    return path;
}

int AxisView::ancestor(int node, int depth) const
{
    while (nodes[node].depth > depth)
        node = nodes[node].parent;
    return node;
}

// The chain gets the nodes that a cell counts for, from the root on.
void AxisView::descend(const Placement& placement, const std::int32_t* key, std::vector<int>& chain)
{
    const int depths = static_cast<int>(placement.dimensions.size());
    chain.assign(1, 0);
    // A closed member ends the chain, so its cells count for it but make no nodes below it.
    for (int depth = 1; depth <= depths && nodes[chain.back()].is_open; ++depth) {
        const int parent = chain.back(), member = key[placement.dimensions[depth - 1]];
        const auto [child, is_new] =
            child_of_.try_emplace(pair_key(parent, member), static_cast<int>(nodes.size()));
        chain.push_back(child->second);
        if (!is_new)
            continue;
        // The index just stored in the map is the size before this push, so nothing may be added
        // in between. path_of reads the new node, which is why is_open is set afterwards.
        nodes.push_back({parent, member, depth});
        // Members down to the placement's level are open and deeper ones closed, and a path in
        // contrary turns this round. The last dimension is never open.
        nodes.back().is_open = depth < depths && (depth <= placement.level) !=
                                                     placement.contrary.contains(path_of(child->second));
        nodes[parent].children.push_back(child->second);
    }
}

// In a tree a member stands above its children, else its total follows them.
void AxisView::add_lines(const Pivot& pivot, const Placement& placement, int node)
{
    Node& own = nodes[node];
    // Without a tree, an open A with children a and b, followed by a closed B, gives the lines a,
    // b, A, B and the root. In a tree A comes before a and b.
    const bool leads = !own.is_open || (placement.is_tree && node != 0);
    if (leads)
        lines.push_back(node);
    std::ranges::sort(own.children, {}, [&](int child) { return nodes[child].member; });
    for (int child : own.children)
        add_lines(pivot, placement, child);
    if (!leads && !pivot.totals_off &&
        (node == 0 || !pivot.dimensions[placement.dimensions[own.depth - 1]].hides_subtotals))
        lines.push_back(node);
}

PivotView::PivotView(const Pivot& pivot)
    : pivot_(pivot)
    , formulas_(pivot.measures)
{
    // Sums are kept for all measures, hidden ones too, because formulas get the whole block.
    const std::size_t width = pivot.measures.size();
    for (std::size_t i = 0; i < width; ++i)
        if (pivot.measures[i].visible && pivot.measures[i].kind != Measure::Kind::base_fact)
            measures_.push_back(static_cast<int>(i));

    std::vector<int> chains[2];
    for (std::size_t cell = 0; cell < pivot.cell_count; ++cell) {
        const std::int32_t* key = pivot.keys.data() + cell * pivot.dimensions.size();
        if (!is_chosen(key))
            continue;
        for (Orientation axis : {vertical, horizontal})
            axes_[axis].descend(pivot.placements[axis], key, chains[axis]);
        // The cell is added at every level at once: a chain of 3 nodes by one of 2 makes 6 sums,
        // the grand total among them.
        for (int first : chains[vertical])
            for (int second : chains[horizontal]) {
                // An offset is stored and not a pointer, as sums_ moves when it grows.
                const auto [place, is_new] = first_sum_of_.try_emplace(pair_key(first, second), sums_.size());
                if (is_new)
                    sums_.resize(sums_.size() + width, no_sum);
                for (std::size_t i = 0; i < width; ++i)
                    add_to_sum(sums_[place->second + i], pivot.sums[cell * width + i]);
            }
    }
    for (Orientation axis : {vertical, horizontal}) {
        // An axis without dimensions closes its root, which then gets an ordinary line that
        // totals_off doesn't remove.
        axes_[axis].nodes[0].is_open = !pivot.placements[axis].dimensions.empty();
        axes_[axis].add_lines(pivot, pivot.placements[axis], 0);
    }
}

bool PivotView::is_chosen(const std::int32_t* key) const
{
    return std::ranges::all_of(pivot_.placements[outside].dimensions, [&](int dimension) {
        const int chosen = pivot_.dimensions[dimension].chosen;
        return chosen == all_members || chosen == key[dimension];
    });
}

std::optional<double> PivotView::value(int row_node, int column_node, int measure) const
{
    // Sums are keyed with the vertical node first, so a transposed pivot only swaps the two and
    // needs no new view.
    const auto place = first_sum_of_.find(pivot_.transposed ? pair_key(column_node, row_node)
                                                            : pair_key(row_node, column_node));
    if (place == first_sum_of_.end())
        return std::nullopt;
    const auto sums = std::span{sums_}.subspan(place->second, pivot_.measures.size());
    double result = sums[measure];
    const core::Cerror_mute quiet; // a formula that fails on these sums leaves its cell empty
    if (pivot_.measures[measure].kind == Measure::Kind::formula &&
        formulas_.evaluate(measure, sums, result) != 0)
        return std::nullopt;
    return std::isfinite(result) ? std::optional{result} : std::nullopt;
}

} // namespace cube
