#pragma once

#include "core/temporarily.hpp"

#include <string_view>

namespace core {

// While one lives, this thread shows dates in another pattern, which must live as long.
class DatePatternScope : Temporarily<std::string_view> {
public:
    explicit DatePatternScope(std::string_view pattern);
};

} // namespace core
