#pragma once

#include "core/verdict.hpp"

#include <cstdint>
#include <string>
#include <vector>

namespace dictionary {

class CompanyDatabase;
using core::Status;

// A subtype that a company defined for a type of concept (table consubtip).
struct ConceptSubtype {
    int type = 0;
    int subtype = 0;
    std::string icon;
    std::string code;
    std::string description;
    std::string access_roles;
    std::string editing_roles;
    int default_class = 0;
};

// The subtypes of the current company, read when the first one is asked for.
class SubtypeCatalogue {
public:
    explicit SubtypeCatalogue(CompanyDatabase& database)
        : database_(database)
    {
    }

    const ConceptSubtype* find(int type,
                               int subtype); // null when there is none, or the database has counted a failure
    Status load();
    void clear();

private:
    CompanyDatabase& database_;
    std::vector<ConceptSubtype> subtypes_;
    std::uint64_t stamp_ = 0; // of the database when they were read
};

} // namespace dictionary
