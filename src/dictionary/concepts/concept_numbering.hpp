#pragma once

#include "core/verdict.hpp"
#include "dictionary/concepts/code_template.hpp"

#include <string>
#include <string_view>

namespace dictionary {

class CompanyDatabase;
using core::Status;

// The codes and document numbers that the system gives. Each is free at the moment of asking; in
// a transaction it stays so until the end, as whoever asks for another waits.

// A code with "*" asks for a number. Before the "*" stands the name of a series, whose template
// and width make the code, or the beginning of existing codes, behind whose highest one it goes
// on. Any other code, and "*" alone, stays as it is.
struct AutomaticCode {
    std::string code;
    int series = 0; // the row of sercon that it comes from
};
Status next_automatic_code(CompanyDatabase& database, int type, std::string_view code,
                           const CodeValues& values, AutomaticCode& next);

// "OBR001.000017" for a document of work OBR001. Empty where documents are not numbered by work.
Status next_document_number(CompanyDatabase& database, std::string_view work, std::string& number);

// Whoever makes a concept by what others there are, such as the next number, waits for those who do: on the
// row of the folder at the root of them all.
inline constexpr int root_concept = 1;
Status lock_other_numbers(CompanyDatabase& database);

} // namespace dictionary
