#pragma once

// What a list and its window say to each other, besides the requests and reports of forms/requests.hpp.
namespace grid {

// Commands to the window.
namespace notification {
constexpr int sort_request = 1; // lparam: a field, negative when descending, or 0; the answer 0 accepts
constexpr int widths_changed = 8;
constexpr int sorted = 10; // text: the signed number of the column; none after a sort by several
constexpr int filtered = 12;
constexpr int may_export = 17; // see `export_answer`
constexpr int script_starts = 18;
} // namespace notification

// In place of the field of a `CellReport`.
namespace row_event {
constexpr int activated = -1;
constexpr int context_menu = -3;
constexpr int became_current = -4;
constexpr int insert = -5; // before the row; -1 is the end. The answer 0 accepts
constexpr int remove = -6; // the same
constexpr int none_selected = -7;
constexpr int column_changed = -8; // the row is the column
} // namespace row_event

// A message to a grid: which of its lines lies at this point of the screen.
constexpr int row_from_point_message = 425;

constexpr int inserted_by_window = 99; // an answer to `row_event::insert`: it has set the count itself
constexpr int entry_refused = -1;      // an answer to an edited cell

namespace export_answer {
constexpr int done_by_window = 0;
constexpr int only_the_selection = 10;
} // namespace export_answer

} // namespace grid
