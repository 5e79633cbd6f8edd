#pragma once

#include "service/api_common.hpp"

#include <functional>
#include <string_view>

namespace service {

// The date of a field, 0 without one. A day that there is not, a 30 February, would stand for another one:
// it is refused.
int date_in(const vti::ibundle& fields, std::string_view name);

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
