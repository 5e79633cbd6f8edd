#pragma once

#include "core/verdict.hpp"

namespace database {

using core::Verdict;

} // namespace database
