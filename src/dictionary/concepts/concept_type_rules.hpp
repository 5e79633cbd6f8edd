#pragma once

namespace dictionary {

class CompanyDatabase;

// What the parameters of a company say about concepts of a type.

// The concepts of some types belong to all companies alike.
bool is_shared_by_companies(CompanyDatabase& database, int type);

// Characters of a description; longer ones are cut.
int max_description_length(CompanyDatabase& database, int type);

// Whether concepts of a type carry a delegation, a work and a document number: documents do, and
// what these data are about. Parameters may say otherwise.
enum class DelegationRule { of_type, of_parameters };
bool type_takes_delegation(CompanyDatabase& database, int type, DelegationRule rule);

} // namespace dictionary
