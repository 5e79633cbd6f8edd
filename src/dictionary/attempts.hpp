#pragma once

#include "core/verdict.hpp"

#include <chrono>
#include <functional>

namespace dictionary {

class CompanyDatabase;
using core::Status;

// What `store_all` does, for a change that goes on from what an earlier run left in memory: it runs once.
// Whoever can begin with all that came before it asks whether it was undone, and does.
Status store_once(CompanyDatabase& database, const std::function<Status()>& change);
bool was_undone(const CompanyDatabase& database);

// Work that was undone for the sake of another's begins again after a pause. That goes on for 45 seconds:
// one attempt alone may wait 20 for a node that hangs.
class Attempts {
public:
    bool wait_for_next(); // false when the time is over

private:
    int failed_ = 0;
    std::chrono::steady_clock::time_point first_failure_;
};

} // namespace dictionary
