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

// The elements that a text is made of, or those that it leaves out, always with all below them.
struct Selection {
    std::function<bool(const xmlNode*)> holds;
    bool is_left_out = false;
};

// Attributes and namespaces are asked for with their element as the parent.
int is_visible(void* data, xmlNode* node, xmlNode* parent)
{
    const Selection& selection = *static_cast<const Selection*>(data);
    const xmlNode* element = node->type == XML_ELEMENT_NODE ? node : parent;
    while (element && element->type == XML_ELEMENT_NODE && !selection.holds(element))
        element = element->parent;
    bool is_selected = element && element->type == XML_ELEMENT_NODE;
    return is_selected != selection.is_left_out;
}

std::optional<std::string> canonical_text(const SignatureContext& context, Selection selection,
                                          Canonicalisation mode)
{
    std::vector<xmlChar*> prefixes;
    for (const std::string& prefix : context.kept_prefixes)
        prefixes.push_back(const_cast<xmlChar*>(xml_chars(prefix)));
    prefixes.push_back(nullptr);

    Output output{xmlAllocOutputBuffer(nullptr)};
    if (!context.document.get() || !output ||
        xmlC14NExecute(context.document.get(), is_visible, &selection, static_cast<int>(mode),
                       mode == Canonicalisation::exclusive ? prefixes.data() : nullptr, context.with_comments,
                       output.get()) < 0)
    {
        error_text(translate("Se produjo un error durante el proceso de firma (101)"));
        return {};
    }
    return std::string(reinterpret_cast<const char*>(xmlOutputBufferGetContent(output.get())),
                       xmlOutputBufferGetSize(output.get()));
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
    return canonical_text(*this, {[&](const xmlNode* node) { return node == element.get(); }}, mode);
}

std::optional<std::string> SignatureContext::canonical_reference(std::string_view target,
                                                                 Canonicalisation as) const
{
    if (!target.empty())
        return canonical_text(
            *this, {[&](const xmlNode* node) { return same_in_any_case(id_of(node), target); }}, as);
    const Cxmlnodo signature = signature_of(document);
    return canonical_text(*this, {[&](const xmlNode* node) { return node == signature.get(); }, true}, as);
}

int SignatureContext::digest_reference(ReferenceRecord& reference) const
{
    auto digest_as = [&](Canonicalisation as, std::string& digest) {
        std::optional<std::string> text = canonical_reference(reference.target, as);
        digest = text ? base64_encode(digest_by_algorithm(reference.algorithm, *text)) : "";
        return text ? 0 : -1;
    };
    if (digest_as(mode, reference.computed_digest) != 0)
        return -1;
    // Some signers announce the exclusive form and digest the other.
    return mode == Canonicalisation::exclusive
               ? digest_as(Canonicalisation::inclusive_1_1, reference.second_computed_digest)
               : 0;
}

int SignatureContext::collect_references()
{
    references.clear();
    for (const Cxmlnodo& reference :
         parts_named(part(signature_of(document), "ds:SignedInfo"), "ds:Reference")) {
        Cxmlnodo method = part(reference, "ds:DigestMethod");
        if (!method)
            return 4;
        references.push_back({.target = std::string{target_of(reference)},
                              .algorithm = digest_algorithm_named(method.attribute("Algorithm")),
                              .digest_value = part(reference, "ds:DigestValue").value(),
                              .kept_prefixes = kept_prefixes_of(part(reference, "ds:Transforms"))});
    }
    return 0;
}

} // namespace exchange
