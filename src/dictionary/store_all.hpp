#pragma once

#include "core/verdict.hpp"

#include <functional>

namespace dictionary {

class CompanyDatabase;
using core::Status;
using core::Verdict;
using core::verdict_after;

// The one way to make a business change whole or nothing: stores all that it writes if it is done, or
// allowed, and answers what it does. Nothing is stored after a value could not be read that the change may
// have gone by. Inside another change the outermost decides.
//
// Whatever decides the change belongs inside: there it is read under the locks that the change takes. When
// the engine has undone it for the sake of another user's, the outermost runs it again from its beginning. So
// a change must set what it keeps in memory, not go on from what its first run left there.
Status store_all(CompanyDatabase& database, const std::function<Status()>& change);
Verdict store_all(CompanyDatabase& database, const std::function<Verdict()>& change);

} // namespace dictionary
