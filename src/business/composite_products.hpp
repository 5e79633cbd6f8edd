#pragma once

#include "business/document.hpp"

namespace business {

// Lines that come with a line's product: those of its components, when it is composite, and those of
// the products that are linked to it. "depth" is that of the line's own change.
int add_component_lines(DocumentLine& line, int product, int depth);
int add_linked_lines(DocumentLine& line, int product, int depth);

} // namespace business
