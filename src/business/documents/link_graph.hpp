#pragma once

#include "business/document_types.hpp"
#include "dictionary/company_database.hpp"

#include <vector>

namespace business {

using dictionary::CompanyDatabase;

// A line of a commercial document.
struct LineLink {
    int type = 0;
    int document = 0;
    int line = 0;

    bool operator==(const LineLink&) const = default;
};

// Where the quantity of a line went: from an offer to orders, from there to deliveries and invoices.
// It is a tree, whose first record stands for the line that it begins with.
class LinkGraph {
public:
    explicit LinkGraph(CompanyDatabase& database)
        : database_(database)
    {
    }

    struct Record {
        LineLink source;
        LineLink destination;
        double quantity = 0;
        double returned = 0;   // instead of it, when the line went to a document of its own type
        bool is_split = false; // into other rows of the contract, which count
    };
    const std::vector<Record>& records() const { return records_; }

    // Both answer 0, or -1 with the reason.
    int load(const LineLink& line); // all that came of the line
    // All that the line belongs to, from its first source on, as if this were its quantity.
    int load_from_origin(const LineLink& line, double quantity);

    bool is_ancestor(const LineLink& candidate, const LineLink& line) const;

    // What of the line arrived at a stage. Returns lessen it, but for those with documents of one type.
    double stage_quantity(Stage stage, const LineLink& line, int type_without_returns = 0) const;
    // What of it came back with documents of this type.
    double own_type_quantity(int type, const LineLink& line) const;

private:
    int find_origin(LineLink& line) const;
    int collect_forward(const LineLink& source, const LineLink& own_line, bool is_return, int depth);
    template <typename Value>
    double sum_of_descendants(const LineLink& line, Value value) const;

    CompanyDatabase& database_;
    std::vector<Record> records_;
};

} // namespace business
