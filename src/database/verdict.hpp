#pragma once

#include "core/verdict.hpp"

namespace database {

using core::Read;
using core::Status;
using core::Verdict;

} // namespace database
