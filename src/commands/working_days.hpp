#pragma once

#include "service/command.hpp"

namespace commands {

// Working days are named timetables. Calendars give each of their dates one.
extern const service::Command put_working_day;
extern const service::Command working_day_list;
extern const service::Command assign_working_days;

} // namespace commands
