#pragma once

#include "core/variable.hpp"

#include <vector>

namespace cube {

// A dimension, a fact or a formula.
struct CubeItem {
    std::string name;
    std::string text = {}; // the column that it reads, else that of its name; of a formula, the expression
    int option = 0;        // kept, and written into configurations
    bool visible = true;   // of a fact or a formula
    bool is_formula = false;
    bool has_subtotals = true; // of a dimension
};

// What is shown in place of some members of a dimension.
struct MemberCaptions {
    std::string dimension;
    std::vector<std::pair<std::string, std::string>> captions; // member and caption
};

// What a cube is made from: a cube file; else a query with its connection; else rows of values.
struct Ccubo {
    std::string cube_file;
    std::string script_file; // saved views are named after it
    std::string report_title;
    std::string title;
    std::string connection;
    std::string query;
    std::vector<std::string> names; // of a dimension or a fact, for each value of a row
    std::vector<std::vector<core::Cvar>> rows;
    std::vector<MemberCaptions> member_captions;
    std::string configuration_name; // with one, the user's arrangement outlives the cube

    std::vector<CubeItem> horizontal;
    std::vector<CubeItem> vertical;
    std::vector<CubeItem> outside;
    std::vector<CubeItem> base_facts; // summed for the formulas, and not shown
    std::vector<CubeItem> facts;      // and formulas
    bool totals_off = false;

    void clear(); // the lists; the texts stay
};

} // namespace cube
