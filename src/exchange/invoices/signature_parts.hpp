#pragma once

#include "exchange/xml/xml_document.hpp"

namespace exchange {

// A signature has a fixed shape. Its elements are found by walking that, from child to child, by their
// namespaces and local names: never by a prefix or by a search, which a forger could steer.

// "ds:KeyInfo/ds:X509Data": here "ds" is the namespace of XML signatures and "xades" any version of XAdES.
Cxmlnodo part(const Cxmlnodo& parent, std::string_view path);
std::vector<Cxmlnodo> parts_named(const Cxmlnodo& parent, std::string_view name);

Cxmlnodo signature_of(const Cxml& document); // the first among the children of the root

std::string_view id_of(const _xmlNode* element);  // empty without one
std::string target_of(const Cxmlnodo& reference); // the Id that it names; empty for the whole document

// Those that a method or a transform has the exclusive form write even where they are unused.
std::vector<std::string> kept_prefixes_of(const Cxmlnodo& method);

// Whether there is no other signature outside that one, and no Id stands twice.
bool is_unambiguous(const Cxml& document);

// For each element all namespaces that hold for it are compared with one another, so a short file could
// keep whoever canonicalises it busy for hours. Invoices have under 20.
inline constexpr std::size_t most_namespaces = 32;
bool has_few_namespaces(const Cxml& document);

struct SignatureParts {
    Cxmlnodo signature;
    Cxmlnodo signed_info;
    Cxmlnodo key_info;
    Cxmlnodo signed_properties; // those that a reference names, if any does
    std::string certificate;    // of the signer: the first of a chain
};
SignatureParts parts_of(const Cxml& document);

// SignedInfo, SignatureValue, KeyInfo, and after them only objects.
bool has_its_shape(const SignatureParts& parts);

} // namespace exchange
