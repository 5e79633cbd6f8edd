#pragma once

#include <cstdint>

namespace platform {

std::int64_t now_milliseconds(); // since 1970, UTC

struct LocalTime {
    int year = 1970;
    int month = 1; // from 1
    int day = 1;
    int hour = 0;
    int minute = 0;
    int second = 0;
    int weekday = 4; // 0 is Sunday
};

LocalTime local_time(std::int64_t seconds); // since 1970, UTC

} // namespace platform
