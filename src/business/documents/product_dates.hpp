#pragma once

#include "business/documents/document.hpp"

namespace business {

// An ordered product, and its supplier, remember when that was, if the company wants it.
Status update_product_dates(const DocumentLine& line);

} // namespace business
