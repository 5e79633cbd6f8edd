#pragma once

#include <atomic>

namespace core {

// Whether this process has ever had a company database. Until then nobody has logged in, and print
// configurations may not be changed.
inline std::atomic<bool> database_opened_flag = false;

} // namespace core
