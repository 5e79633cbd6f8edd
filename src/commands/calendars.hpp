#pragma once

#include "service/command.hpp"

namespace commands {

// Work calendars: each day of a year is a working day, a day of the weekend or a holiday.
extern const service::Command put_calendar;
extern const service::Command read_calendar;

} // namespace commands
