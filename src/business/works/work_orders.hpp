#pragma once

#include "dictionary/company_database.hpp"

#include <array>
#include <string>
#include <vector>

namespace business {

using core::Status;
using dictionary::CompanyDatabase;

// A step of making a product, or of placing it at a work (auxfabpro).
struct FabricationItem {
    int ide = 0;
    std::string cod, res;
    int secide = 0; // section
};

struct WorkOrderLine {
    int ide = 0;
    int item = 0;
    int lintip = 0;
    std::string res;
    double can = 0;
    double lon1 = 0, lon2 = 0, lon3 = 0; // dimensions
    std::string tex;

    // What passed each of the first steps of the order's two lists unbroken
    using Quantities = std::array<double, 20>;
    Quantities made{}, placed{};
};

struct WorkOrderDelivery {
    int ide = 0;
    int fec = 0;
    std::string cod, res;
};

struct WorkOrderDeliveredLine {
    int ide = 0;
    int docide = 0;    // its delivery
    int ortproide = 0; // the line of the order
    int item = 0;
    double can = 0;
    std::string tex, unimed;
    std::string cod2; // the dimensions of a piece: "2×3×4"

    double pieces = 0;
    double measured = 0; // in its unit, when it has one
};

// An order to make a product (type 87), with what was made and delivered of it.
struct WorkOrder {
    Status load(CompanyDatabase& database, int id); // id 0 makes it empty

    int ide = 0;
    int dimension_decimals = 0;
    int caldim = 0; // of the product: the rule of dimension_factor
    std::string unit;
    std::vector<WorkOrderLine> lines;
    std::vector<FabricationItem> making, placing;
    std::vector<WorkOrderDelivery> deliveries;
    std::vector<WorkOrderDeliveredLine> delivered_lines;
};

// What one piece measures: the rule says which of its dimensions multiply. 0 for a rule that there is not.
double dimension_factor(int rule, double first, double second, double third);

// The work order that was made from a sales order's line: 0 when there is none.
core::Read<int> work_order_of_order_line(CompanyDatabase& database, int order_line);

} // namespace business
