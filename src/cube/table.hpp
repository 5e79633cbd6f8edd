#pragma once

#include "cube/view.hpp"

namespace cube {

struct TableCell {
    enum class Opener { none, closed, open };

    std::string text = {};
    std::optional<double> number = {};
    bool is_heading = true;
    bool is_total = false;
    bool repeats = false; // the heading of the line before

    // Of a member.
    int indent = 0;
    Opener opener = Opener::none;
    Orientation axis = vertical;
    int node = 0;
};

// A view as rows and columns of cells, headings included: what is painted, printed and exported. Each line
// of the columns has one column for each measure, which the last row of the headings names.
class Table {
public:
    explicit Table(const PivotView& view);

    const int heading_rows, heading_columns;
    const int rows, columns;

    TableCell at(int row, int column) const;
    std::vector<std::string> captions() const; // the title, and the members chosen outside

private:
    TableCell heading(const AxisView& lines, Orientation axis, int line, int level) const;
    std::string dimension_names(Orientation axis, int level) const;
    bool hides_sums(const AxisView& lines, Orientation axis, int node) const;

    const PivotView& view_;
    const Pivot& pivot_;
};

std::string shown_text(const Member& member);
std::string chosen_member_text(const Dimension& dimension); // "zona: Norte"

} // namespace cube
