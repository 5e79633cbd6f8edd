#pragma once

#include "exchange/xml/xml_document.hpp"

namespace exchange {

// Checks an invoice against the rules of the Facturae format that a schema cannot express: its
// header, the parties and the arithmetic of every invoice. 0, or the code of the first rule that
// is broken, with the reason recorded.
[[nodiscard]] int validate_facturae_content(const Cxml& document);

} // namespace exchange
