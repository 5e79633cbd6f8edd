#pragma once

// What a list and its window say to each other, besides what stands in forms/requests.hpp.
namespace grid {

// A message to a grid: which of its lines lies at this point of the screen.
constexpr int row_from_point_message = 425;

constexpr int inserted_by_window = 99; // an answer to `row_event::insert`: it has set the count itself
constexpr int entry_refused = -1;      // an answer to an edited cell

namespace export_answer {
constexpr int done_by_window = 0;
constexpr int only_the_selection = 10;
} // namespace export_answer

} // namespace grid
