/*
 * Searches, reads and changes the nodes of a libxml2 tree through handles, each a node pointer
 * with a share in the tree that owns it. Searches at any depth walk in document order and pass
 * over the inside of an invoice's signature, unless they start at it or within it. Paths are taken
 * apart one name at a time, and each step continues from the node found before. Reading joins the
 * texts and decodes leftover entities; writing checks names and drops characters that XML forbids.
 * Children that get replaced are kept in the tree instead of being freed at once.
 */
#include "core/error_record.hpp"
#include "core/text/collation.hpp"
#include "core/text/encoding.hpp"
#include "core/text/text.hpp"
#include "exchange/xml/xml_tree.hpp"

#include <libxml/parserInternals.h>

#include <algorithm>
#include <array>

namespace exchange {

using namespace core;

namespace {

constexpr std::string_view separators = "\\/";

// The first name of a path and what comes after it.
struct PathStart {
    // These are views, so the path must outlive them. "a\b/c" gives the name "a" and the rest
    // "b/c". "a\" is not the last name but has an empty rest, which `find` takes as the element
    // itself.
    explicit PathStart(std::string_view path)
        : name(trim_view(path.substr(0, path.find_first_of(separators))))
        , is_last(path.find_first_of(separators) == path.npos)
        , rest(is_last ? "" : path.substr(path.find_first_of(separators) + 1))
    {
    }
    std::string_view name;
    // Must stand before `rest`: members are initialized in the order of declaration, and `rest`
    // reads it.
    bool is_last;
    std::string_view rest;
};

std::string_view without_prefix(std::string_view name)
{
    // Without a colon `find` gives npos, and adding 1 wraps to 0, so the whole name comes back.
    return name.substr(name.find(':') + 1);
}

std::string with_prefix(const xmlNs* space, const xmlChar* name)
{
    std::string prefix{space ? xml_view(space->prefix) : ""};
    return prefix.empty() ? std::string{xml_view(name)} : prefix + ":" + std::string{xml_view(name)};
}

// Compares from the end without building a string. For an element "Signature" with the prefix
// "ds", the name "ds:Signature" is cut to "ds:", which must be the prefix and one colon. A bare
// "Signature" leaves nothing and does not match there.
bool has_name(const xmlNode* node, std::string_view name)
{
    std::string_view prefix = node->ns ? xml_view(node->ns->prefix) : "";
    if (node->type != XML_ELEMENT_NODE || !name.ends_with(xml_view(node->name)))
        return false;
    name.remove_suffix(xml_view(node->name).size());
    return prefix.empty()
               ? name.empty()
               : name.size() == prefix.size() + 1 && name.starts_with(prefix) && name.back() == ':';
}

// Anybody can put data into the signature of an invoice without breaking it, so no search strays in.
bool is_closed(const xmlNode* node)
{
    // The back pointer set by `Cxml::start` is followed only once the node has proved to be a
    // signature.
    return is_signature(node) && static_cast<XmlTree*>(node->doc->_private)->kind == XmlKind::invoice;
}

// The next node in the order of the document, as long as it stands below the top.
xmlNode* next_below(xmlNode* node, const xmlNode* top)
{
    // The top is entered even when it is closed, so that a search begun at the signature itself
    // can look into it.
    if (node->type == XML_ELEMENT_NODE && node->children && (node == top || !is_closed(node)))
        return node->children;
    // Climbs to the nearest ancestor that has a next sibling. The node must be the top or stand
    // below it, or the climb would miss its end.
    while (node != top && !node->next)
        node = node->parent;
    return node == top ? nullptr : node->next;
}

// The unused parameter gives it the same signature as `next_below`, so `first_named` can take
// either: one for direct children, one for any depth.
xmlNode* next_sibling(xmlNode* node, const xmlNode*)
{
    return node->next;
}

xmlNode* first_named(const xmlNode* top, std::string_view name, xmlNode* (*next)(xmlNode*, const xmlNode*))
{
    if (!top || top->type != XML_ELEMENT_NODE)
        return nullptr;
    for (xmlNode* node = top->children; node; node = next(node, top))
        if (has_name(node, name))
            return node;
    // The second pass runs only when the full name was found nowhere, so a prefixed element far
    // down still wins over a bare one before it. Each pass takes off one colon, which ends the
    // recursion.
    return name.find(':') == name.npos ? nullptr : first_named(top, without_prefix(name), next);
}

// Some writers escape their texts twice, so what still looks like an entity after parsing is one.
std::string decode_entities(std::string_view text)
{
    struct Entity {
        std::string_view name;
        char character;
    };
    static constexpr std::array<Entity, 5> xml_entities{
        {{"&lt;", '<'}, {"&gt;", '>'}, {"&amp;", '&'}, {"&apos;", '\''}, {"&quot;", '"'}}};
    std::string decoded;
    // What has been decoded is not looked at again: "&amp;lt;" becomes "&lt;" and not "<". An
    // ampersand that begins none of the five names is kept.
    while (!text.empty()) {
        auto entity = text.front() != '&' ? xml_entities.end()
                                          : std::ranges::find_if(xml_entities, [&](const Entity& candidate) {
                                                return text.starts_with(candidate.name);
                                            });
        bool found = entity != xml_entities.end();
        decoded += found ? entity->character : text.front();
        text.remove_prefix(found ? entity->name.size() : 1);
    }
    return decoded;
}

// Without the characters that no XML file can hold, which would make it unreadable.
std::string allowed_in_xml(std::string_view text)
{
    std::string source = as_utf8(std::string{text});
    std::string allowed;
    for (std::size_t at = 0; at < source.size();) {
        // Goes in as the number of bytes left and comes back as the length of this character.
        int length = static_cast<int>(source.size() - at);
        int character = xmlGetUTF8Char(xml_chars(source) + at, &length);
        // Broken UTF-8 ends the text here, since the library then gives no length to step over;
        // what came before is kept.
        if (character < 0)
            break;
        if (IS_CHAR(character))
            allowed.append(source, at, static_cast<std::size_t>(length));
        at += static_cast<std::size_t>(length);
    }
    return allowed;
}

// Their text is their own, and no part of that of the element around them.
bool is_remark(const xmlNode* node)
{
    return node->type == XML_COMMENT_NODE || node->type == XML_PI_NODE;
}

std::string value_of(xmlNode* top)
{
    // Among elements blanks are layout. In a plain text they count even between two comments, which
    // anybody may add to a signed file.
    const bool has_layout = xmlFirstElementChild(top) != nullptr;
    std::string text;
    // Starts at the top itself, so a handle to a text or a comment gives its own content. "<a>
    // <b>1</b> <b>2</b> </a>" gives "12", as its blanks are layout; "<a>1<!-- --> <!-- -->2</a>"
    // gives "1 2".
    for (xmlNode* node = top; node; node = next_below(node, top)) {
        bool is_text = node->type == XML_TEXT_NODE || node->type == XML_CDATA_SECTION_NODE;
        if ((is_text && !(has_layout && xmlIsBlankNode(node))) || (node == top && is_remark(node)))
            text += xml_view(node->content);
    }
    return decode_entities(trim_view(text));
}

std::string text_below(const xmlNode* top, std::string_view path)
{
    PathStart start{path};
    for (xmlNode* node = top->children; node; node = node->next) {
        if (node->type != XML_ELEMENT_NODE)
            continue;
        bool found = xml_view(node->name) == start.name;
        // A closed signature is entered only when the path names it.
        if (!found && is_closed(node))
            continue;
        // For "a\b", an element "a" is searched for "b", any other for the whole "a\b". A match
        // without text does not end the search: the siblings after it are still tried.
        std::string text =
            found && start.is_last ? value_of(node) : text_below(node, found ? start.rest : path);
        if (!text.empty())
            return text;
    }
    return {};
}

// Declares a prefix on an element, which may itself have been named with it before.
int declare_namespace(xmlNode* element, const std::string& prefix, const std::string& address)
{
    const xmlChar* name = prefix.empty() ? nullptr : xml_chars(prefix);
    xmlNs* space = element->nsDef;
    while (space && xml_view(space->prefix) != prefix)
        space = space->next;
    // An element can declare a prefix only once, so the address is exchanged in place. Nodes that
    // already use this namespace change with it.
    if (space) {
        xmlFree(const_cast<xmlChar*>(space->href));
        space->href = xmlStrdup(xml_chars(address));
    } else {
        space = xmlNewNs(element, xml_chars(address), name);
    }
    std::string own_name{xml_view(element->name)};
    // An element named "ds:Signature" before "ds" was declared has the colon in its name and no
    // namespace. Now it becomes "Signature" within that namespace, as a parsed one would be.
    if (!element->ns && !prefix.empty() && own_name.starts_with(prefix + ":")) {
        xmlNodeSetName(element, xml_chars(own_name.substr(prefix.size() + 1)));
        element->ns = space;
    }
    return 0;
}

} // namespace

int check_xml_name(const std::string& name, const xmlNode* place)
{
    // The 0 allows no blanks around the name.
    if (xmlValidateQName(xml_chars(name), 0) == 0)
        return 0;
    return error_printf("XML007: Error línea %d (%s)", place ? static_cast<int>(xmlGetLineNo(place)) : 0,
                        name);
}

Cxmlnodo Cxmlnodo::find(std::string_view path) const
{
    if (path.empty())
        return *this;
    PathStart start{path};
    // The first match is final: when the rest of the path is not below it, later elements of this
    // name are not tried, unlike in `text_at_local_path`.
    xmlNode* node = first_named(node_, start.name, next_below);
    if (!node)
        return {};
    Cxmlnodo found{tree_, node};
    return start.is_last ? found : found.find(start.rest);
}

std::string Cxmlnodo::text(std::string_view path) const
{
    return find(path).value();
}

std::string Cxmlnodo::text_at_local_path(std::string_view path) const
{
    return node_ ? text_below(node_, path) : std::string{};
}

Cxmlnodo Cxmlnodo::child(std::string_view name) const
{
    xmlNode* node = first_named(node_, name, next_sibling);
    return node ? Cxmlnodo{tree_, node} : Cxmlnodo{};
}

std::vector<Cxmlnodo> Cxmlnodo::children() const
{
    std::vector<Cxmlnodo> children;
    if (node_ && node_->type == XML_ELEMENT_NODE)
        for (xmlNode* node = node_->children; node; node = node->next)
            if (!xmlIsBlankNode(node))
                children.emplace_back(tree_, node);
    return children;
}

std::vector<Cxmlnodo> Cxmlnodo::elements() const
{
    std::vector<Cxmlnodo> elements = children();
    std::erase_if(elements, [](const Cxmlnodo& node) { return node.node_type() != XmlNodeType::element; });
    return elements;
}

std::vector<Cxmlnodo> Cxmlnodo::matching(std::string_view name_end) const
{
    std::vector<Cxmlnodo> found;
    // Every name ends with an empty text, so an empty ending would match all elements.
    if (!node_ || name_end.empty())
        return found;
    // The node itself is not among the results. The ending need not be a whole name: "Total" finds
    // both "x:Total" and "SubTotal".
    for (xmlNode* node = next_below(node_, node_); node; node = next_below(node, node_))
        if (node->type == XML_ELEMENT_NODE && with_prefix(node->ns, node->name).ends_with(name_end))
            found.emplace_back(tree_, node);
    return found;
}

XmlNodeType Cxmlnodo::node_type() const
{
    if (!node_)
        return XmlNodeType::none;
    // The cast works because the enumerators carry the library's own numbers. Only the DTD node
    // differs, with 14 there and 10 here.
    return node_->type == XML_DTD_NODE ? XmlNodeType::doctype : static_cast<XmlNodeType>(node_->type);
}

bool Cxmlnodo::has_text() const
{
    // Blanks alone do not count, as `children` leaves them out, and neither does a CDATA section,
    // which has a type of its own.
    return std::ranges::any_of(children(),
                               [](const Cxmlnodo& child) { return child.node_type() == XmlNodeType::text; });
}

std::string Cxmlnodo::node_path() const
{
    // Climbs until a node has no parent, normally the document. For a child that `set_value` has
    // taken out, the path begins at that child.
    return node_ && node_->parent ? Cxmlnodo{tree_, node_->parent}.node_path() + "\\" + name() : name();
}

std::string Cxmlnodo::name() const
{
    if (!node_)
        return {};
    switch (node_->type) {
    case XML_ELEMENT_NODE:
        return with_prefix(node_->ns, node_->name);
    case XML_TEXT_NODE:
        return "#text";
    case XML_CDATA_SECTION_NODE:
        return "#cdata-section";
    case XML_COMMENT_NODE:
        return "#comment";
    case XML_DOCUMENT_NODE:
        return "#document";
    default:
        return std::string{xml_view(node_->name)};
    }
}

std::string Cxmlnodo::value() const
{
    return node_ ? value_of(node_) : "";
}

std::vector<XmlAttribute> Cxmlnodo::attributes() const
{
    std::vector<XmlAttribute> attributes;
    if (!node_ || node_->type != XML_ELEMENT_NODE)
        return attributes;
    // The library keeps declarations of namespaces apart from the attributes, so two lists are
    // joined here.
    for (const xmlNs* space = node_->nsDef; space; space = space->next)
        attributes.push_back({space->prefix ? "xmlns:" + std::string{xml_view(space->prefix)} : "xmlns",
                              decode_entities(xml_view(space->href))});
    for (const xmlAttr* attribute = node_->properties; attribute; attribute = attribute->next) {
        std::string value;
        for (const xmlNode* part = attribute->children; part; part = part->next)
            value += xml_view(part->content);
        attributes.push_back({with_prefix(attribute->ns, attribute->name), decode_entities(value)});
    }
    return attributes;
}

std::string Cxmlnodo::attribute(std::string_view name) const
{
    // Only the stored name loses its prefix, so the name asked for must come without one: "lang"
    // finds "xml:lang".
    for (XmlAttribute& attribute : attributes())
        if (str_compare(without_prefix(attribute.name), name, CompareMode::ignore_case) == 0)
            return std::move(attribute.value);
    return {};
}

int Cxmlnodo::set_value(std::string_view text)
{
    if (node_type() != XmlNodeType::element && node_type() != XmlNodeType::text)
        return error_text("XML012: No existe NODO");
    std::string value = allowed_in_xml(text);
    if (node_type() == XmlNodeType::text) {
        xmlNodeSetContent(node_, xml_chars(value));
        return 0;
    }
    while (xmlNode* child = node_->children) {
        xmlUnlinkNode(child);
        // The tree frees these in its destructor, which runs before its document goes; freeing a
        // node may still need the document's string dictionary.
        tree_->replaced.push_back(child);
    }
    // A text node takes the value as it stands, while `xmlNodeSetContent` on an element would read
    // "&" as the start of an entity. An empty value leaves the element without children.
    if (!value.empty())
        xmlAddChild(node_, xmlNewDocText(node_->doc, xml_chars(value)));
    return 0;
}

int Cxmlnodo::set_attribute(std::string_view name, std::string_view value)
{
    if (!node_ || node_->type != XML_ELEMENT_NODE)
        return error_text("XML012: No existe NODO");
    if (check_xml_name(std::string{name}, node_) != 0)
        return -1;
    std::string text = allowed_in_xml(value);
    if (name == "xmlns" || name.starts_with("xmlns:"))
        return declare_namespace(node_, std::string{name == "xmlns" ? "" : without_prefix(name)}, text);
    // An attribute of that name which is already there gets the new value.
    xmlSetProp(node_, xml_chars(std::string{name}), xml_chars(text));
    return 0;
}

int Cxmlnodo::set_text(std::string_view path, std::string_view text, TextWriting writing)
{
    if (text.empty() && !writing.even_empty)
        return 0;
    PathStart start{path};
    // With "a\b", an "a" that is there is used again and a missing one appended; then the call on
    // "a" does the same for "b" and writes the text. `always_new` skips the lookup, so another "a"
    // is made.
    Cxmlnodo element = writing.always_new ? Cxmlnodo{} : child(start.name);
    if (!element)
        element = append(start.name);
    if (!element)
        return -1;
    return start.is_last ? element.set_value(text) : element.set_text(start.rest, text);
}

Cxmlnodo Cxmlnodo::append(std::string_view name)
{
    if (!node_ || node_->type != XML_ELEMENT_NODE) {
        error_text("XML010: No existe NODO");
        return {};
    }
    if (check_xml_name(std::string{name}, node_) != 0)
        return {};
    bool has_prefix = name.find(':') != name.npos;
    std::string prefix{has_prefix ? name.substr(0, name.find(':')) : ""};
    // Finds the nearest declaration of the prefix that holds at this node; null asks for the
    // default namespace.
    xmlNs* space = xmlSearchNs(node_->doc, node_, has_prefix ? xml_chars(prefix) : nullptr);
    auto known = tree_->namespaces.find(prefix);
    // A registered prefix is declared anew when it is not in scope or stands there for another
    // address. One that is not registered takes whatever is in scope.
    bool is_new = known != tree_->namespaces.end() && (!space || xml_view(space->href) != known->second);

    // With no namespace from either source the prefix stays in the name, and declaring it later
    // can still split it.
    std::string own_name{space || is_new ? without_prefix(name) : name};
    xmlNode* element = xmlNewDocNode(node_->doc, space, xml_chars(own_name), nullptr);
    xmlAddChild(node_, element);
    // With "ds" registered but not in scope, "ds:Signature" becomes "Signature" and carries the
    // declaration itself. A "ds:" child appended to it then finds that declaration and needs none
    // of its own.
    if (is_new)
        element->ns = xmlNewNs(element, xml_chars(known->second), has_prefix ? xml_chars(prefix) : nullptr);
    return {tree_, element};
}

} // namespace exchange
