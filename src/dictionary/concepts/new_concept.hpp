#pragma once

#include "core/verdict.hpp"
#include "dictionary/concepts/concept_types.hpp"

#include <string>

namespace dictionary {

class CompanyDatabase;
using core::Status;

// A concept whose rows in con and in the table of its type were just made, inside the transaction
// of its creation. What belongs to it follows; when a function fails, all is undone.
struct NewConcept {
    CompanyDatabase& database;
    const ConceptType& type;
    int id = 0;
    std::string code = {};
    std::string description = {};
    int date = 0;
    int series = 0;
    int document_class = 0; // of the series, the subtype or the country
    bool takes_class = false;
    std::string delegation = {};
    std::string work = {};
};

// The place of accounts and cost centres in their chart.
Status complete_structure(const NewConcept& created);
// That, and what else concepts of a type begin with: a client an account, a task its person.
Status create_companion_data(const NewConcept& created);

// The rows for the reports of invoices to the tax authorities. They may find the document class.
Status create_tax_reporting_rows(NewConcept& created);

} // namespace dictionary
