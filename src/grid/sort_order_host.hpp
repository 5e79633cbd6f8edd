#pragma once

#include "forms/interfaces.hpp"
#include "grid/sort_order.hpp"

namespace grid {

// Of the lists whose user chooses an order by several columns.
struct SortOrderHost : forms::Interface {
    virtual SortOrder& sort_order() = 0;
};

// To the window of such a list, which is to read its records anew; wparam: the id of the list.
constexpr int order_chosen_message = 40012;

} // namespace grid
