#pragma once

#include "dictionary/company_database.hpp"

#include <string>
#include <string_view>

namespace dictionary {

// What the rows of a concept hold: the one of con and the one of its type's own table. Values
// are empty or 0 for id 0, for a missing row and after an error, which the database counts; the
// operations with a result tell an error apart.

std::string concept_code(CompanyDatabase& database, int id);
std::string concept_description(CompanyDatabase& database, int id);
int concept_date(CompanyDatabase& database, int id);
int concept_type(CompanyDatabase& database, int id);
Status read_concept_type(CompanyDatabase& database, int id, int& type);
int concept_company(CompanyDatabase& database, int id);

// "430 · Clientes", as messages name a concept.
std::string concept_code_and_description(CompanyDatabase& database, int id);
// Of a row of any table with these columns; "?" and "¿7?" when it does not exist.
Status read_code_and_description(CompanyDatabase& database, std::string_view table, int id, std::string& code,
                                 std::string& description);

// The table of a type's own columns, con for a type without one.
TableDefinition table_of_concept_type(CompanyDatabase& database, int type);
Status read_concept_subtype_record(CompanyDatabase& database, int id, database::DbCursor& row);
// A column that the concept's type does not have is empty.
Status read_concept_subtype_column(CompanyDatabase& database, int id, std::string_view column, Cvar& value);
Cvar concept_subtype_column(CompanyDatabase& database, int id, std::string_view column);

// Tells replication that a row has changed.
Status mark_row_modified(const TableDefinition& table, int id);

} // namespace dictionary
