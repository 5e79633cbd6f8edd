#pragma once

#include "forms/dialogs.hpp"
#include "grid/framework.hpp"
#include "grid/rules/search.hpp"

// The questions that the grid and the sheet both ask.
namespace grid {

struct SearchHabits {
    std::string_view title;
    std::string_view state_key; // of the last text
    Numbers numbers;
};
constexpr SearchHabits grid_search{"Búscar texto", "venVCAMbusca", Numbers::also_grouped};
constexpr SearchHabits sheet_search{"Buscar texto", "venXbusca", Numbers::as_typed};

// Asks what to find in a column and where, and says so when it is not there.
std::optional<ViewRow> ask_and_find(WindowRef owner, Cells& cells, const Column& column, ViewRow current,
                                    const SearchHabits& habits);

// Offers the last formula of the field calculator. Answers which of the buttons was pressed, or -1 for the
// one that it adds to cancel.
int ask_for_formula(WindowRef owner, std::string_view explanation, forms::Buttons buttons,
                    std::string& formula);

} // namespace grid
