#pragma once

#include "exchange/digests.hpp"
#include "exchange/invoices/signature_parts.hpp"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace exchange {

// A part of a document that its signature covers.
struct ReferenceRecord {
    std::string target;  // the Id of an element; empty for the whole document but its signature
    std::string id = {}; // of the Reference element itself
    std::string type = {};
    DigestAlgorithm algorithm = DigestAlgorithm::sha1;
    std::string digest_value = {}; // as the signature says, in Base64
    std::vector<std::string> kept_prefixes = {};

    // As the document is, filled in by SignatureContext::digest_reference.
    std::string computed_digest = {};
    std::string second_computed_digest = {}; // only with exclusive canonicalisation
};

enum class Canonicalisation { inclusive_1_0, exclusive, inclusive_1_1 };

// An XML file while its enveloped signature is made or checked. Everything works on the one
// document in memory, so what is appended to it counts at once.
class SignatureContext {
public:
    // 0, or 2 with the error of the document.
    int open(std::string_view file);

    // The text that is signed of one element; nothing after a recorded error.
    std::optional<std::string> canonical_element(const Cxmlnodo& element) const;
    // And of what a reference designates: that element, or the whole document but its signature. It
    // comes in parts, since it can be long.
    using Sink = std::function<void(std::string_view part)>;
    int canonicalise_reference(std::string_view target, Canonicalisation as, const Sink& sink) const;

    int digest_reference(ReferenceRecord& reference) const;

    // Reads the references of the document's signature: 0, or 4 when one names no DigestMethod.
    int collect_references();

    Cxml document{XmlKind::invoice};
    std::vector<ReferenceRecord> references;
    Canonicalisation mode = Canonicalisation::inclusive_1_0;
    bool with_comments = true;
    std::vector<std::string> kept_prefixes; // by the exclusive form
};

} // namespace exchange
