/*
 * Writes an XML document, or one element of it, in canonical form through libxml2 and computes the
 * digests of what a signature's references designate. Nothing is copied for this: OneElement and
 * LeftOut relink the tree for the length of one canonicalisation and restore it in their
 * destructors. Even the const methods therefore change the shared document for a while, and two
 * threads must not use one context at once. open comes first, and mode, with_comments and
 * kept_prefixes must be set before the canonicalisation that they are meant for.
 */
#include "exchange/invoices/signature_context.hpp"

#include "core/error_record.hpp"
#include "core/text/base64.hpp"
#include "core/text/collation.hpp"
#include "core/translation/translation.hpp"
#include "exchange/xml/xml_tree.hpp"

#include <libxml/c14n.h>

#include <algorithm>
#include <functional>

namespace exchange {

using namespace core;

namespace {

using Output = std::unique_ptr<xmlOutputBuffer, platform::Release<xmlOutputBufferClose>>;
using Sink = SignatureContext::Sink;

// libxml2 calls this with each piece of output. The pointer is the Sink that canonicalise passed
// in, and returning the full size reports the piece as written.
int write_to_sink(void* sink, const char* part, int size)
{
    (*static_cast<const Sink*>(sink))({part, static_cast<std::size_t>(size)});
    return size;
}

// The element with this Id in any letter case; in a document that is verified there is only one.
xmlNode* element_with_id(xmlNode* element, std::string_view id)
{
    if (same_in_any_case(id_of(element), id))
        return element;
    for (xmlNode* child = element->children; child; child = child->next)
        if (child->type == XML_ELEMENT_NODE)
            if (xmlNode* found = element_with_id(child, id))
                return found;
    return nullptr;
}

// While it lives, the document holds one element with all below it, and above it only its own
// ancestors, whose namespaces count. So nothing else is walked through.
class OneElement {
public:
    // Climbs from the element to the document and makes each node on the way its parent's only
    // child. For B among A, B, C it notes A as the first child and C as the next, then points the
    // parent at B and ends the list there. The prev links stay as they were, as the walk goes by
    // children and next. The last step also hides comments and instructions beside the root.
    explicit OneElement(xmlNode* element)
    {
        for (xmlNode* node = element; node->parent; node = node->parent) {
            places_.push_back({node, node->parent->children, node->next});
            node->parent->children = node;
            node->next = nullptr;
        }
    }
    OneElement(const OneElement&) = delete;
    OneElement& operator=(const OneElement&) = delete;
    ~OneElement()
    {
        for (const Place& place : places_) {
            place.node->parent->children = place.first;
            place.node->next = place.next;
        }
    }

    // Asked of every node; attributes and namespaces come with their element as the parent.
    static int is_visible(void* self, xmlNode* node, xmlNode* parent)
    {
        const auto& places = static_cast<const OneElement*>(self)->places_;
        const xmlNode* element = node->type == XML_ELEMENT_NODE ? node : parent;
        // The ancestors are walked through, since the element inherits their namespaces, but they
        // and their attributes must not be written. places holds the element itself first, hence
        // the search from the second entry.
        return element && element->type == XML_ELEMENT_NODE &&
               std::none_of(places.begin() + 1, places.end(),
                            [&](const Place& above) { return above.node == element; });
    }

private:
    struct Place {
        xmlNode* node;
        xmlNode* first; // of its parent's children
        xmlNode* next;
    };
    std::vector<Place> places_; // from the element up
};

// While it lives, the document lacks an element, if there is one.
class LeftOut {
public:
    // Makes the link that led to the element lead to its next sibling. The element keeps its own
    // prev, next and parent, by which the destructor finds the same link again, so its siblings
    // must not change in between.
    explicit LeftOut(xmlNode* element)
        : element_{element}
    {
        if (element_)
            link() = element_->next;
    }
    LeftOut(const LeftOut&) = delete;
    LeftOut& operator=(const LeftOut&) = delete;
    ~LeftOut()
    {
        if (element_)
            link() = element_;
    }

private:
    // The pointer through which a walk reaches the element: the next of the sibling before it, or
    // the parent's children when it is the first.
    xmlNode*& link() const { return element_->prev ? element_->prev->next : element_->parent->children; }

    xmlNode* element_;
};

// With only as null the whole document is written; otherwise is_visible picks the nodes. The sink
// may have received some parts before an error, so its content counts only when the result is 0.
int canonicalise(const SignatureContext& context, OneElement* only, Canonicalisation mode, const Sink& sink)
{
    std::vector<xmlChar*> prefixes;
    for (const std::string& prefix : context.kept_prefixes)
        prefixes.push_back(const_cast<xmlChar*>(xml_chars(prefix)));
    // libxml2 finds the end of the list by this null.
    prefixes.push_back(nullptr);

    Output output{xmlOutputBufferCreateIO(write_to_sink, nullptr, const_cast<Sink*>(&sink), nullptr)};
    // mode is passed as a number, so the enumerators of Canonicalisation must keep the order of
    // libxml2's xmlC14NMode: 0 inclusive 1.0, 1 exclusive, 2 inclusive 1.1. The flush brings what
    // is still buffered to the sink before success is reported.
    if (!context.document.get() || !output ||
        xmlC14NExecute(context.document.get(), only ? OneElement::is_visible : nullptr, only,
                       static_cast<int>(mode),
                       mode == Canonicalisation::exclusive ? prefixes.data() : nullptr, context.with_comments,
                       output.get()) < 0 ||
        xmlOutputBufferFlush(output.get()) < 0)
        return error_text(translate("Se produjo un error durante el proceso de firma (101)"));
    return 0;
}

} // namespace

int SignatureContext::open(std::string_view file)
{
    if (document.load(file) != 0) {
        error_printf("%s\n%s", translate("No se encuentra el nodo raíz del documento"), last_error().message);
        return 2;
    }
    return 0;
}

std::optional<std::string> SignatureContext::canonical_element(const Cxmlnodo& element) const
{
    std::string text;
    OneElement only{element.get()};
    const int result = canonicalise(*this, &only, mode, [&](std::string_view part) { text += part; });
    return result == 0 ? std::optional{std::move(text)} : std::nullopt;
}

int SignatureContext::canonicalise_reference(std::string_view target, Canonicalisation as,
                                             const Sink& sink) const
{
    if (target.empty()) {
        // An enveloped signature can't cover itself, since its value would change the digest it
        // contains. Without a signature LeftOut holds null and does nothing.
        const LeftOut signature{signature_of(document).get()};
        return canonicalise(*this, nullptr, as, sink);
    }
    xmlNode* element = element_with_id(document.root().get(), target);
    if (!element)
        return 0;
    OneElement only{element};
    return canonicalise(*this, &only, as, sink);
}

// Feeds the canonical parts straight into the running digest, so a long document is never held as
// a second text. Returns 0, or a value other than 0 when a canonicalisation failed, and the digest
// concerned is then empty.
int SignatureContext::digest_reference(ReferenceRecord& reference) const
{
    auto digest_as = [&](Canonicalisation as, std::string& text) {
        RunningDigest digest{reference.algorithm};
        const int result =
            canonicalise_reference(reference.target, as, [&](std::string_view part) { digest.add(part); });
        text = result == 0 ? base64_encode(digest.finish()) : "";
        return result;
    };
    if (digest_as(mode, reference.computed_digest) != 0)
        return -1;
    // Some signers announce the exclusive form and digest the other.
    return mode == Canonicalisation::exclusive
               ? digest_as(Canonicalisation::inclusive_1_1, reference.second_computed_digest)
               : 0;
}

// May be called again, as it starts from an empty list. When it returns 4, the references before
// the faulty one remain in the list.
int SignatureContext::collect_references()
{
    references.clear();
    for (const Cxmlnodo& reference :
         parts_named(part(signature_of(document), "ds:SignedInfo"), "ds:Reference")) {
        Cxmlnodo method = part(reference, "ds:DigestMethod");
        if (!method)
            return 4;
        // target_of drops the "#", so the URI "#Ref1" is kept as "Ref1" and an empty URI stays
        // empty. id and type keep their defaults here.
        references.push_back({.target = std::string{target_of(reference)},
                              .algorithm = digest_algorithm_named(method.attribute("Algorithm")),
                              .digest_value = part(reference, "ds:DigestValue").value(),
                              .kept_prefixes = kept_prefixes_of(part(reference, "ds:Transforms"))});
    }
    return 0;
}

} // namespace exchange
