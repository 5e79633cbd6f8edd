#pragma once

#include "core/verdict.hpp"

#include <functional>
#include <span>

namespace dictionary {

class CompanyDatabase;
using core::Status;
using core::Verdict;

// Concepts go in two ways: a deletion removes their rows with all that hangs on them, a withdrawal
// only dates their end and can be taken back. An operation that is allowed has been done. When a rule, a
// reference or a missing permission refuses it, or it fails, nothing has changed but the audit log.

struct ConceptDeletion {
    bool is_audited = true;       // is written to the audit log, and the user needs the permission
    bool follows_rules = true;    // the business rules may refuse it
    bool minds_references = true; // rows that refer to the concept refuse it too, or else are cleared
};
Verdict delete_concept(CompanyDatabase& database, int id, const ConceptDeletion& deletion = {});
Verdict delete_concept_list(CompanyDatabase& database, std::span<const int> ids,
                            const ConceptDeletion& deletion = {}); // all or none

enum class Withdrawal { withdraw, recover };
Verdict set_concept_withdrawn(CompanyDatabase& database, int id, Withdrawal what);
Verdict set_concepts_withdrawn(CompanyDatabase& database, std::span<const int> ids, Withdrawal what);

// Whether the business rules let a concept go, and whether other rows refer to it.
Verdict check_concept_delete(CompanyDatabase& database, int id);
Verdict delete_reference_check(CompanyDatabase& database, int id);
// Whether its rows exist in a database that may be changed.
Verdict concept_rows_editable(CompanyDatabase& database, int id);

// The graphics and the keys of a concept; those that others have too stay with them.
Status delete_concept_graphics(CompanyDatabase& database, int id);
Status delete_concept_keys(CompanyDatabase& database, int id);

// The lines of documents, entries and payslips belong to the business rules, which fill this in at
// start-up; they are asked for concepts of every type. Until then whatever has lines is kept.
struct LineRules {
    // Whether nothing else builds on them
    std::function<Verdict(CompanyDatabase& database, int type, int id)> check_lines;
    // With all that they did to other rows
    std::function<Verdict(CompanyDatabase& database, int type, int id, const ConceptDeletion& deletion)>
        delete_lines;
    // Runs the whole transaction of a deletion: again, if a rule had to give it up to ask the user
    std::function<Verdict(CompanyDatabase& database, int type, const std::function<Verdict()>& transaction)>
        run_deletion =
            [](CompanyDatabase&, int, const std::function<Verdict()>& transaction) { return transaction(); };
};
void set_line_rules(LineRules rules); // {} for the beginning

} // namespace dictionary
