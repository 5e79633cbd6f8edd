#pragma once

#include "business/document_types.hpp"
#include "core/verdict.hpp"
#include "dictionary/company_database.hpp"

#include <vector>

namespace business {

using core::Status;
using dictionary::CompanyDatabase;

// A line of a commercial document.
struct LineLink {
    int type = 0;
    int document = 0;
    int line = 0;

    bool operator==(const LineLink&) const = default;
};

// The lines that one was made from, the nearest first, as far as they still exist.
core::Read<std::vector<LineLink>> lines_before(CompanyDatabase& database, const LineLink& line);

// Where the quantity of a line went: from an offer to orders, from there to deliveries and invoices.
// It is a tree.
class LinkGraph {
public:
    explicit LinkGraph(CompanyDatabase& database)
        : database_(database)
    {
    }

    // All that came of the line
    Status load(const LineLink& line);
    bool leads_to(const LineLink& line) const;

    struct PassedOn {
        double ordered = 0, served = 0, invoiced = 0;
        double returned = 0; // with documents of the line's own type
    };
    enum class Credits { lessen, ignored }; // of sales invoices
    // What of a line in the tree went on. What came back of it did not, nor did what was made from that;
    // what came back of a later line lessens it.
    PassedOn passed_on(const LineLink& line, Credits credits) const;

private:
    struct Record {
        LineLink source;
        LineLink destination;
        double quantity = 0;
        bool is_split = false; // into other rows of the contract, which count
    };
    Status collect(const LineLink& source, int depth);

    CompanyDatabase& database_;
    std::vector<Record> records_;
};

} // namespace business
