/*
 * Finds the pieces of an enveloped XML signature by name and namespace, and tells whether a
 * document's structure leaves one reading of them. parts_named filters the children of one node
 * and part follows a path with it; signature_of, parts_of and has_its_shape build on these two.
 * is_unambiguous and has_few_namespaces walk the whole tree instead, by recursion. Nothing is kept
 * between calls.
 */
#include "exchange/invoices/signature_parts.hpp"

#include "core/text/characters.hpp"
#include "core/text/splitting.hpp"
#include "exchange/xml/xml_tree.hpp"

#include <set>

namespace exchange {

namespace {

// The start that the namespaces of the XAdES versions share, so that one comparison accepts them
// all.
constexpr std::string_view xades_namespaces = "http://uri.etsi.org/01903";

// The prefix in name is only a key: "ds:" asks for the signature namespace, another one for XAdES.
// The document's own prefix doesn't count, so "ds:Signature" also matches a Signature in a default
// namespace. An element without a namespace never matches.
bool is_named(const xmlNode* node, std::string_view name)
{
    if (node->type != XML_ELEMENT_NODE || !node->ns ||
        xml_view(node->name) != name.substr(name.find(':') + 1))
        return false;
    const std::string_view address = xml_view(node->ns->href);
    return name.starts_with("ds:") ? address == signature_namespace : address.starts_with(xades_namespaces);
}

// Counts the outermost signatures, so one nested in another, such as a countersignature, adds
// nothing. Ids are compared in upper case because references are resolved in any letter case: "a1"
// and "A1" are a double.
struct Census {
    std::set<std::string> ids;
    bool has_double_id = false;
    int signatures = 0;

    // The parser allows 256 levels.
    void take(const xmlNode* element, bool is_in_signature)
    {
        if (const std::string_view id = id_of(element);
            !id.empty() && !ids.insert(core::str_upper(id)).second)
            has_double_id = true;
        signatures += is_signature(element) && !is_in_signature;
        for (const xmlNode* child = element->children; child; child = child->next)
            if (child->type == XML_ELEMENT_NODE)
                take(child, is_in_signature || is_signature(element));
    }
};

// With those that hold for its parent already.
bool has_few_namespaces(const xmlNode* element, std::size_t declarations)
{
    // The count is passed by value, so it adds up along one path and not over the tree: 3 on the
    // root and 2 on a child make 5, while the child's sibling starts from 3 again.
    for (const xmlNs* declared = element->nsDef; declared; declared = declared->next)
        ++declarations;
    if (declarations > most_namespaces)
        return false;
    for (const xmlNode* child = element->children; child; child = child->next)
        if (child->type == XML_ELEMENT_NODE && !has_few_namespaces(child, declarations))
            return false;
    return true;
}

} // namespace

std::vector<Cxmlnodo> parts_named(const Cxmlnodo& parent, std::string_view name)
{
    std::vector<Cxmlnodo> children = parent.children();
    std::erase_if(children, [&](const Cxmlnodo& child) { return !is_named(child.get(), name); });
    return children;
}

// Tries each match of the first step until the rest of the path is found below it. With
// "ds:X509Data/ds:X509Certificate" and a first X509Data that has no certificate, the one in the
// second is returned. Empty when no branch fits.
Cxmlnodo part(const Cxmlnodo& parent, std::string_view path)
{
    const std::size_t cut = path.find('/');
    for (const Cxmlnodo& child : parts_named(parent, path.substr(0, cut)))
        if (Cxmlnodo found = cut == path.npos ? child : part(child, path.substr(cut + 1)))
            return found;
    return {};
}

// Only a direct child of the root counts, and the first one if there are several.
Cxmlnodo signature_of(const Cxml& document)
{
    return part(document.root(), "ds:Signature");
}

// Takes the attribute written exactly "Id" and without a namespace. The view points into the
// document and lasts as long as the attribute's text; it is empty for null, a missing Id or an
// empty one.
std::string_view id_of(const xmlNode* element)
{
    for (const xmlAttr* attribute = element ? element->properties : nullptr; attribute;
         attribute = attribute->next)
        if (!attribute->ns && xml_view(attribute->name) == "Id" && attribute->children)
            return xml_view(attribute->children->content);
    return {};
}

std::string target_of(const Cxmlnodo& reference)
{
    const std::string address = reference.attribute("URI");
    // The bool serves as the position, 1 with a "#" and 0 without: "#Ref1" becomes "Ref1", and an
    // empty address stays empty.
    return address.substr(address.starts_with('#'));
}

std::vector<std::string> kept_prefixes_of(const Cxmlnodo& method)
{
    std::vector<std::string> prefixes;
    // Each list replaces the one before, so the last counts. Doubled blanks would leave empty
    // prefixes, which are removed below.
    for (const Cxmlnodo& list : method.matching("InclusiveNamespaces"))
        prefixes = core::split_at(list.attribute("PrefixList"), ' ');
    std::erase(prefixes, "");
    return prefixes;
}

// False for a document without a root, as the count of signatures is then 0.
bool is_unambiguous(const Cxml& document)
{
    Census census;
    if (const Cxmlnodo root = document.root())
        census.take(root.get(), false);
    return census.signatures == 1 && !census.has_double_id;
}

bool has_few_namespaces(const Cxml& document)
{
    const Cxmlnodo root = document.root();
    return !root || has_few_namespaces(root.get(), 0);
}

SignatureParts parts_of(const Cxml& document)
{
    const Cxmlnodo signature = signature_of(document);
    SignatureParts parts{signature, part(signature, "ds:SignedInfo"), part(signature, "ds:KeyInfo"), {}, {}};
    parts.certificate = part(parts.key_info, "ds:X509Data/ds:X509Certificate").value();
    std::set<std::string> targets;
    for (const Cxmlnodo& reference : parts_named(parts.signed_info, "ds:Reference"))
        targets.insert(core::str_upper(target_of(reference)));
    // An empty target means the whole document; left in, it would match properties that have no
    // Id.
    targets.erase("");
    for (const Cxmlnodo& object : parts_named(signature, "ds:Object")) {
        const Cxmlnodo properties = part(object, "xades:QualifyingProperties/xades:SignedProperties");
        // The first properties found are taken provisionally, and later ones replace them only if
        // a reference names them. With P1 unnamed and P2 named, P2 is the result.
        if (properties &&
            (!parts.signed_properties || targets.contains(core::str_upper(id_of(properties.get())))))
            parts.signed_properties = properties;
    }
    return parts;
}

// The signature's child elements must be exactly these, in this order: SignedInfo, SignatureValue,
// KeyInfo, then the Objects. A foreign, repeated or misplaced element makes the lists differ.
bool has_its_shape(const SignatureParts& parts)
{
    std::vector<Cxmlnodo> expected{parts.signed_info, part(parts.signature, "ds:SignatureValue"),
                                   parts.key_info};
    for (const Cxmlnodo& object : parts_named(parts.signature, "ds:Object"))
        expected.push_back(object);
    return parts.signature.elements() == expected;
}

} // namespace exchange
