#pragma once

#include "exchange/xml_document.hpp"

namespace exchange {

// Checks an invoice against the rules of the Facturae format that a schema cannot express: its
// header, the parties and the arithmetic of every invoice. 0, or the code of the first rule that
// is broken, with the reason recorded. Signatures inside the document are not looked at: what
// stands in them is not covered by them.
int validate_facturae_content(const Cxml& document);

} // namespace exchange
