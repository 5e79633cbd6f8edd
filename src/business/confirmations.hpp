#pragma once

#include "core/verdict.hpp"
#include "dictionary/company_database.hpp"

#include <functional>
#include <string>

namespace business {

using core::Read;
using core::Status;
using core::Verdict;

// Whether somebody edits a document in a window, and so answers the questions of its rules.
enum class Owner { none, user };

// Whether a question can be put now: there is somebody to see it, and no row is locked.
bool may_ask(const dictionary::CompanyDatabase& database, Owner owner);

// No question may wait for the user while rows are locked. So a change that meets one fails and is
// undone; then the user is asked, and the change runs again, and checks again, with the answer.
Status run_with_confirmations(const std::function<Status()>& change);
// The same where the owner may be asked. Inside a caller's transaction that is the caller's business.
Status run_asking(const dictionary::CompanyDatabase& database, Owner owner,
                  const std::function<Status()>& change);
Verdict run_asking(const dictionary::CompanyDatabase& database, Owner owner,
                   const std::function<Verdict()>& change);

struct Question {
    std::string subject;                   // the same each time that the change runs; asked once
    std::function<Read<core::Cvar>()> put; // later, so it holds copies; it fails to cancel the change
    core::Cvar unasked = {};               // what counts where nobody can be asked
};

// For the rules of such a change, which ends where this fails.
Read<core::Cvar> answer_to(Question question);

// For a rule that lets the user decide, and ends the change when he says no. Where nobody can be asked it
// goes on, and the warning is traced.
Status confirm_or_warn(const std::string& question, const std::string& warning);

// Shown once the change is stored, where there is somebody to see it.
void warn_afterwards(std::string title, std::string text);

} // namespace business
