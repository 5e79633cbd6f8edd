#pragma once

#include "service/api_common.hpp"

#include <functional>
#include <string_view>

namespace service {

struct CalendarDay {
    char letter; // the kind of day
    vti::idate date;
};
using DayCollector = std::function<void(const CalendarDay&)>;

// The rows of a work calendar's months ("dias", "ano", "mes", "subtip") from one date to another.
// The collector gets each day between the two that has one of the letters.
vti::ivarray read_calendar(ApiCommon& api, int calendar, const vti::idate& from, const vti::idate& to,
                           const DayCollector& collect = {}, std::string_view letters = {});

} // namespace service
