#pragma once

#include "core/verdict.hpp"

#include <functional>

namespace dictionary {

class CompanyDatabase;
using core::Verdict;

// The one way to make a business change whole or nothing: stores all that it writes if it answers 0, or
// is allowed, and answers what it does. A parameter that could not be read may have forbidden it: that
// is an error too. Inside another change the outermost decides.
[[nodiscard]] int store_all(CompanyDatabase& database, const std::function<int()>& change);
Verdict store_all(CompanyDatabase& database, const std::function<Verdict()>& change);

// Of a step that no rule can refuse, and that answered 0 or -1.
constexpr Verdict verdict_after(int result)
{
    return result == 0 ? Verdict::allowed : Verdict::failed;
}

} // namespace dictionary
