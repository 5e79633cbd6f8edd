#pragma once

#include "core/text/xml_parsing.hpp"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct _xmlNode;

namespace exchange {

inline constexpr std::string_view signature_namespace = "http://www.w3.org/2000/09/xmldsig#";

// Prefixes with the namespace that each one stands for.
using XmlNamespaces = std::map<std::string, std::string, std::less<>>;

struct XmlAttribute {
    std::string name; // with its prefix
    std::string value;
};

enum class XmlNodeType {
    none = 0,
    element = 1,
    text = 3,
    cdata = 4,
    instruction = 7,
    comment = 8,
    doctype = 10
};

struct XmlTree;

// When Cxmlnodo::set_text makes elements.
struct TextWriting {
    bool even_empty = false; // an empty text writes nothing otherwise
    bool always_new = false; // also beside an element of that name
};

// A node of a document, or none. It keeps the tree alive in which it stands.
//
// Paths are names of elements separated by "\" or "/". Each name is looked for at any depth below
// the one before it, and the first in the order of the document counts. A name is written with its
// prefix; "ds:Signature" also finds elements "Signature" when there is none with the prefix. An
// empty path is the node itself.
class Cxmlnodo {
public:
    Cxmlnodo() = default;
    Cxmlnodo(std::shared_ptr<XmlTree> tree, _xmlNode* node)
        : tree_(std::move(tree))
        , node_(node)
    {
    }

    explicit operator bool() const { return node_ != nullptr; }
    bool operator==(const Cxmlnodo& other) const { return node_ == other.node_; }

    Cxmlnodo find(std::string_view path) const;
    std::string text(std::string_view path) const; // empty when nothing is there

    // The first text at a path whose names are written without prefixes, whatever prefix the
    // elements have.
    std::string text_at_local_path(std::string_view path) const;

    Cxmlnodo child(std::string_view name) const; // a direct one
    std::vector<Cxmlnodo> children() const;      // without the white space between elements
    std::vector<Cxmlnodo> elements() const;      // of the children: a comment in a list is no entry

    // The elements at any depth whose names end like this, in the order of the document.
    std::vector<Cxmlnodo> matching(std::string_view name_end) const;

    XmlNodeType node_type() const;
    bool has_text() const;         // among its direct children
    std::string node_path() const; // "#document\a\b"

    std::string name() const;  // with its prefix; "#text", "#comment" and so on for those without one
    std::string value() const; // all texts below it, without the white space around them
    std::string attribute(std::string_view name) const; // whatever its prefix and letter case
    std::vector<XmlAttribute> attributes() const;       // declarations of namespaces first

    // These answer 0, or -1 with a recorded error.
    int set_value(std::string_view text);                             // of an element or a text
    int set_attribute(std::string_view name, std::string_view value); // "xmlns:ds" declares a prefix

    // Writes the text of the element at a path of direct children, making those that are missing.
    int set_text(std::string_view path, std::string_view text, TextWriting writing = {});

    // A new last child, none after an error. The document's namespaces tell what its prefix means.
    Cxmlnodo append(std::string_view name);

    _xmlNode* get() const { return node_; }

private:
    std::shared_ptr<XmlTree> tree_;
    _xmlNode* node_ = nullptr;
};

enum class XmlEncoding { as_loaded, utf8 };

// An invoice has no DOCTYPE, whose entities and default attributes could fill any memory. And no search
// enters its signature from outside: anybody can add to that without breaking it.
enum class XmlKind { any, invoice };

// An XML document. What comes from outside is parsed within limits, and nothing that it points to
// is ever loaded.
class Cxml {
public:
    explicit Cxml(XmlKind kind = XmlKind::any);

    int load(std::string_view path);
    int parse(std::string_view bytes, std::string_view path = {}); // what a file holds
    int create(std::string_view root_name);                        // it may have a prefix; empty for no root
    [[nodiscard]] int save(std::string_view path, XmlEncoding encoding = XmlEncoding::as_loaded) const;

    const core::XmlFault& fault() const; // why the last `load` or `parse` failed

    Cxmlnodo root() const;                  // without a document none, with a recorded error
    std::vector<Cxmlnodo> children() const; // the root and what stands around it, but for the declaration

    // The same as on the root.
    Cxmlnodo get_node(std::string_view path) const;
    std::string get_text(std::string_view path) const;
    int set_text(std::string_view path, std::string_view text, TextWriting writing = {});

    int create_node(std::string_view path);                          // an element, where its parent is
    Cxmlnodo add_node(std::string_view path, std::string_view name); // one more below a path

    // Prefixes for the elements that are still to be appended; they outlive `load` and `create`.
    XmlNamespaces& namespaces();

    _xmlDoc* get() const;

private:
    void start(core::XmlDocument document);

    std::shared_ptr<XmlTree> tree_;
};

} // namespace exchange
