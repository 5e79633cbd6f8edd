#pragma once

#include "dictionary/concepts/concept_creation.hpp"
#include "dictionary/concepts/concept_lookup.hpp"

#include <optional>
#include <string>

namespace dictionary {

// A concept as other data describe it, which may exist or not.
struct ConceptDescription {
    int type = 0;
    std::string code = {};
    std::string description = {};
    int date = 0;
    int state = 0;
    std::string text = {};
    std::string origin_delegation = {};
    std::string delegation = {};
    std::string work = {};
    std::string document = {};
    int marker = 0; // column cee
    int company = current_company;

    std::optional<int> known_id = {}; // for who has looked already: 0 when there is none
    int new_id = 0;                   // for a new one, instead of the next
    enum class Existing { keep, update };
    Existing existing = Existing::keep;
    ConceptRequest::Checks checks = ConceptRequest::Checks::none; // of a new one
};

// Answers the id of the concept with this type and code, which is made when there is none: as it
// is described, without numbering, companion data or reports to the tax authorities. A withdrawn
// concept is an error.
Read<int> find_or_create_concept(CompanyDatabase& database, ConceptDescription wanted);

} // namespace dictionary
