#pragma once

#include "dictionary/company_database.hpp"

#include <vector>

namespace business {

using core::Status;

// Whoever moves the same product waits until our transaction ends, and then counts what we moved. A change
// locks all its products before it moves any: they are taken by their ids, so that no two users hold what
// the other waits for.
Status lock_products(dictionary::CompanyDatabase& database, const std::vector<int>& products);

// Those of a document's lines and movements, and others that may join them.
Status lock_document_products(dictionary::CompanyDatabase& database, int type, int document,
                              std::vector<int> products = {});

} // namespace business
