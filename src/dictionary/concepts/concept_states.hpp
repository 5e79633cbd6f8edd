#pragma once

namespace dictionary {

class CompanyDatabase;

// Whether concepts of a type may be created, changed or deleted at a date: 0, or -1 when the
// company has closed the time until then and the user has no role that is let through.
int check_concept_blocking(CompanyDatabase& database, int type, int date);

// Whether a concept, in the state that it is in, may be used in the table of a type. A state
// that its type does not know allows nothing. 1, 0 with the reason recorded, or -1 after an error.
int check_concept_state(CompanyDatabase& database, int id, int using_type);

} // namespace dictionary
