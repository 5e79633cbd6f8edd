#pragma once

#include <cstdint>
#include <limits>
#include <set>
#include <string>
#include <vector>

namespace cube {

struct Member {
    std::string text; // empty for null
    bool is_number = false;
};

// The numbers are those of configurations.
enum Orientation { vertical, horizontal, outside };

constexpr int all_members = -1;

struct Dimension {
    std::string name;
    std::string field = {};
    int option = 0;
    bool hides_subtotals = false;
    int chosen = all_members;         // while it is outside, only the rows of this member count
    std::vector<Member> members = {}; // in order
};

struct Measure {
    enum class Kind { fact, base_fact, formula };

    std::string name;
    Kind kind = Kind::fact;
    bool visible = true;
    std::string expression = {};
};

// The members that lead to a line of an axis, one for each of its first dimensions.
using MemberPath = std::vector<int>;

struct Placement {
    std::vector<int> dimensions;
    int level = 0;                 // the members of so many dimensions are open
    std::set<MemberPath> contrary; // but these, which the user has opened or closed
    bool is_tree = false;

    void expand_to(int new_level);
};

constexpr double no_sum = std::numeric_limits<double>::quiet_NaN(); // of nulls alone
void add_to_sum(double& sum, double value);

// The sums of a cube and how they are arranged: plain data. `PivotView` works out what is seen of it.
struct Pivot {
    std::string title;
    std::vector<Dimension> dimensions;
    std::vector<Measure> measures;
    Placement placements[3]; // by orientation
    bool transposed = false;
    bool totals_off = false;

    // The finest cells, one after the other: a member for each dimension, and a sum for each measure.
    std::size_t cell_count = 0;
    std::vector<std::int32_t> keys;
    std::vector<double> sums;

    // The orientations as they are seen.
    Orientation of_rows() const { return transposed ? horizontal : vertical; }
    Orientation of_columns() const { return transposed ? vertical : horizontal; }

    // By name, in any case when none is exactly so; -1 without one.
    int find_dimension(std::string_view name) const;
    int find_measure(std::string_view name) const;

    void move_dimension(int dimension, Orientation to, int position = -1); // -1 is the end
    void toggle_member(Orientation axis, const MemberPath& path);
};

} // namespace cube
