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

std::optional<std::string> canonical_text(const Cxml& document, Selection selection, Canonicalisation mode,
                                          bool with_comments)
{
    Output output{xmlAllocOutputBuffer(nullptr)};
    if (!document.get() || !output ||
        xmlC14NExecute(document.get(), is_visible, &selection, static_cast<int>(mode), nullptr, with_comments,
                       output.get()) < 0)
    {
        error_text(translate("Se produjo un error durante el proceso de firma (101)"));
        return {};
    }
    return std::string(reinterpret_cast<const char*>(xmlOutputBufferGetContent(output.get())),
                       xmlOutputBufferGetSize(output.get()));
}

std::string_view without_number_sign(std::string_view uri)
{
    return uri.substr(uri.starts_with('#') ? 1 : 0);
}

bool has_id(const xmlNode* element, std::string_view id)
{
    for (const xmlAttr* attribute = element->properties; attribute; attribute = attribute->next)
        if (xml_view(attribute->name) == "Id" && attribute->children)
            return same_in_any_case(xml_view(attribute->children->content), id);
    return false;
}

} // namespace

int SignatureContext::open(std::string_view file)
{
    if (document.load(file) != 0) {
        error_printf("%s\n%s", translate("No se encuentra el nodo raíz del documento"), last_error().message);
        return 2;
    }
    find_ds_prefix();
    return 0;
}

std::string SignatureContext::qualify(std::string_view name) const
{
    return prefix.empty() ? std::string{name} : prefix + ":" + std::string{name};
}

std::string SignatureContext::qualify_path(std::string_view path) const
{
    std::string qualified;
    while (true) {
        std::size_t cut = path.find_first_of("\\/");
        qualified += qualify(path.substr(0, cut));
        if (cut == path.npos)
            return qualified;
        qualified += path[cut];
        path.remove_prefix(cut + 1);
    }
}

std::optional<std::string> SignatureContext::canonical_element(const Cxmlnodo& element) const
{
    return canonical_text(document, {[&](const xmlNode* node) { return node == element.get(); }}, mode,
                          with_comments);
}

std::optional<std::string> SignatureContext::canonical_reference(std::string_view target,
                                                                 Canonicalisation as) const
{
    if (!target.empty())
        return canonical_text(document, {[&](const xmlNode* node) { return has_id(node, target); }}, as,
                              with_comments);
    // Further down nothing is a signature of the document: an altered file could hide changes there.
    auto is_signature = [&, root = xmlDocGetRootElement(document.get())](const xmlNode* node) {
        return node->parent == root && xml_view(node->name) == "Signature" &&
               (node->ns ? xml_view(node->ns->prefix) : "") == prefix;
    };
    return canonical_text(document, {is_signature, true}, as, with_comments);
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
    for (const Cxmlnodo& reference : document.get_node(qualify_path("Signature\\SignedInfo")).children()) {
        if (reference.name().find("Reference") == std::string::npos)
            continue;
        Cxmlnodo method = reference.find(qualify("DigestMethod"));
        if (!method)
            return 4;
        references.push_back({.target = std::string{without_number_sign(reference.attribute("URI"))},
                              .algorithm = digest_algorithm_named(method.attribute("Algorithm")),
                              .digest_value = reference.text(qualify("DigestValue"))});
    }
    return 0;
}

void SignatureContext::find_ds_prefix()
{
    prefix = "ds";
    for (const Cxmlnodo& element : {find_xml_node(document.root(), "Signature"), document.root()}) {
        if (std::optional<std::string> declared = prefix_declared_for(element, "xmldsig")) {
            prefix = *declared;
            return;
        }
    }
}

Cxmlnodo find_xml_node(const Cxmlnodo& top, std::string_view name)
{
    if (top.node_type() != XmlNodeType::element)
        return {};
    std::string own_name = top.name();
    if (same_in_any_case(std::string_view{own_name}.substr(own_name.find(':') + 1), name))
        return top;
    for (const Cxmlnodo& child : top.children())
        if (Cxmlnodo found = find_xml_node(child, name))
            return found;
    return {};
}

std::optional<std::string> prefix_declared_for(const Cxmlnodo& element, std::string_view part_of_address)
{
    for (const XmlAttribute& attribute : element.attributes()) {
        bool declares = attribute.name == "xmlns" || attribute.name.starts_with("xmlns:");
        if (declares && attribute.value.find(part_of_address) != std::string::npos)
            return attribute.name.substr(std::min(attribute.name.size(), std::size_t{6}));
    }
    return {};
}

} // namespace exchange
