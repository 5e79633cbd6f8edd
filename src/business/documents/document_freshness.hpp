#pragma once

#include "business/documents/document.hpp"

namespace business {

// Rules compute from memory, which is out of date once somebody else has changed the document. Fails when
// what its amounts and its stock rest on is no longer stored as it is held. What earlier certifications have
// changed here is taken over. Ask under the document's lock.
Status check_is_as_stored(Document& document);

} // namespace business
