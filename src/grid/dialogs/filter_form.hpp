#pragma once

#include "grid/header/header_list.hpp"
#include "grid/rules/filtering.hpp"

namespace grid {

enum class FilterChoice { cancelled, no_filter, condition };

// Opens under the request's heading with the values of its column. The request gets the condition chosen.
FilterChoice ask_for_filter(CvenH& header, const FilterColumn& column, FilterRequest& request);

} // namespace grid
