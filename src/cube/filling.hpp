#pragma once

#include "cube/definition.hpp"
#include "cube/pivot.hpp"

#include <optional>

namespace cube {

// From the query of a definition, or without one from its rows. Nothing after a failure, which is recorded.
std::optional<Pivot> sum_up(const Ccubo& definition);

} // namespace cube
