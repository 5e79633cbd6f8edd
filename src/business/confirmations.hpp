#pragma once

#include <functional>
#include <string>

namespace business {

// No question may wait for the user while rows are locked. So a change that meets one fails and is
// undone; then the user is asked, and the change runs again, and checks again, with the answer.
int run_with_confirmations(const std::function<int()>& change);

// For a rule that lets the user decide: 0 to go on, -1 to give up the change. Where nobody can be
// asked it goes on, and the warning is traced.
int confirm_or_warn(const std::string& question, const std::string& warning);

} // namespace business
