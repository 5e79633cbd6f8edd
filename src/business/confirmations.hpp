#pragma once

#include "core/verdict.hpp"
#include "dictionary/company_database.hpp"

#include <functional>
#include <optional>
#include <string>

namespace business {

// Whether somebody edits a document in a window, and so answers the questions of its rules.
enum class Owner { none, user };

// Whether a question can be put now: there is somebody to see it, and no row is locked.
bool may_ask(const dictionary::CompanyDatabase& database, Owner owner);

// No question may wait for the user while rows are locked. So a change that meets one fails and is
// undone; then the user is asked, and the change runs again, and checks again, with the answer.
[[nodiscard]] int run_with_confirmations(const std::function<int()>& change);
// The same where the owner may be asked. Inside a caller's transaction that is the caller's business.
[[nodiscard]] int run_asking(const dictionary::CompanyDatabase& database, Owner owner,
                             const std::function<int()>& change);
core::Verdict run_asking(const dictionary::CompanyDatabase& database, Owner owner,
                         const std::function<core::Verdict()>& change);

struct Question {
    std::string subject;                            // the same each time that the change runs; asked once
    std::function<std::optional<core::Cvar>()> put; // later, so it holds copies. No value cancels the change.
    core::Cvar unasked = {};                        // what counts where nobody can be asked
};

// For the rules of such a change. No value: give it up.
std::optional<core::Cvar> answer_to(Question question);

// For a rule that lets the user decide: 0 to go on, -1 to give up the change. Where nobody can be
// asked it goes on, and the warning is traced.
int confirm_or_warn(const std::string& question, const std::string& warning);

// Shown once the change is stored, where there is somebody to see it.
void warn_afterwards(std::string title, std::string text);

} // namespace business
