#pragma once

#include <numbers>

namespace drawing {

inline constexpr double radians_of_a_degree = std::numbers::pi / 180;

} // namespace drawing
