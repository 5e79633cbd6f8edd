#pragma once

#include "business/documents/document.hpp"

namespace business {

// Address blocks of a document's header
enum class AddressBlock { delivery = 2, payment = 3 };

// Where a customer receives goods or pays: empty when it says nothing of it.
Status take_customer_address(const Document& document, int customer, AddressBlock block,
                             ColumnValues& changes);

// The warehouse of the document's work, else that of the work's cost centre; 0 when there is none.
int site_of_work(const Document& document);

} // namespace business
