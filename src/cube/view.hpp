#pragma once

#include "cube/formulas.hpp"

#include <optional>
#include <unordered_map>

namespace cube {

// The members of one axis as a tree, as far as they are open, and the lines that show them.
class AxisView {
public:
    struct Node {
        int parent = 0;
        int member = 0;
        int depth = 0; // the root, which stands for all, has 0
        bool is_open = true;
        std::vector<int> children = {};
    };

    std::vector<Node> nodes{1};
    std::vector<int> lines; // their nodes; that of an open one is a total

    MemberPath path_of(int node) const;
    int ancestor(int node, int depth) const;

private:
    friend class PivotView;

    void descend(const Placement& placement, const std::int32_t* key, std::vector<int>& chain);
    void add_lines(const Pivot& pivot, const Placement& placement, int node);

    std::unordered_map<std::uint64_t, int> child_of_;
};

// The sums of a pivot as it is arranged. It must be made anew after any change but transposing.
class PivotView {
public:
    explicit PivotView(const Pivot& pivot);

    const Pivot& pivot() const { return pivot_; }
    const AxisView& rows() const { return axes_[pivot_.of_rows()]; }
    const AxisView& columns() const { return axes_[pivot_.of_columns()]; }
    const std::vector<int>& measures() const { return measures_; } // those that are shown

    // Nothing where there are no rows, only nulls, or a formula fails.
    std::optional<double> value(int row_node, int column_node, int measure) const;

private:
    bool is_chosen(const std::int32_t* key) const;

    const Pivot& pivot_;
    AxisView axes_[2];
    std::vector<int> measures_;
    std::unordered_map<std::uint64_t, std::size_t> first_sum_of_; // by the two nodes
    std::vector<double> sums_;
    mutable Formulas formulas_;
};

} // namespace cube
