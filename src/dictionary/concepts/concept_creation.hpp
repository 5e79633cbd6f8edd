#pragma once

#include "core/verdict.hpp"

#include <string>

namespace dictionary {

class CompanyDatabase;
using core::Read;

// What a new concept is made of. Only the type is always needed.
struct ConceptRequest {
    int type = 0;
    std::string code = {}; // "F23*" asks for the next code of the series F23, or behind those that begin so
    std::string description = {};
    int date = 0; // yyyymmdd

    static constexpr int usual_state = -1; // of the series, else of the type
    int state = usual_state;
    int series = 0; // a row of sercon, which also decides on state, subtype and class
    int origin = 0; // the concept that hands down its delegation, work and document number

    // Work that moves existing data creates concepts as they were: without validation, class and
    // the data that goes with some types.
    enum class Checks { all, none };
    Checks checks = Checks::all;
};

// The one road by which concepts come into being: the row of con and the one of the type's own
// table, with all that belongs to them, or nothing. Answers the id.
Read<int> create_concept(CompanyDatabase& database, const ConceptRequest& request);

} // namespace dictionary
