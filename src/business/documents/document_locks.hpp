#pragma once

#include "dictionary/company_database.hpp"

namespace business {

using core::Status;

// Locks a document and all those that its lines come from, however far back, until the transaction ends:
// whoever passes on lines of the same order waits, and then counts ours. Documents are taken by their ids
// and before any product (stock/product_locks.hpp), so that no two users hold what the other waits for.
Status lock_with_sources(dictionary::CompanyDatabase& database, int type, int document);

} // namespace business
