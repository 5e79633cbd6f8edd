#pragma once

#include "business/documents/document.hpp"

namespace business {

// A change of a line or surcharge is one of its document, whose totals follow it.
template <typename Part>
int store_change(Part& part, const std::function<int()>& change)
{
    return part.document().store_change(change);
}

} // namespace business
