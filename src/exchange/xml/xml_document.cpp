/*
 * Loads, builds and saves whole XML documents with libxml2 and hands out handles to their nodes.
 * `load`, `parse` and `create` put each new document in place through `start`, which swaps in a
 * fresh shared tree. The path calls fetch the root and leave the search or the writing to its
 * handle, which is empty when there is no document. A failed `load` or `parse` also keeps its
 * cause in the tree, where `fault` reads it.
 */
#include "exchange/xml/xml_document.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/text/encoding.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "exchange/xml/xml_tree.hpp"
#include "platform/path.hpp"

namespace exchange {

using namespace core;

namespace {

using Bytes = std::unique_ptr<xmlChar, platform::Release<[](xmlChar* bytes) { xmlFree(bytes); }>>;

int not_loaded(const XmlFault& fault)
{
    return error_printf("XML003: Error línea %d (%s)", fault.line, fault.reason);
}

} // namespace

Cxml::Cxml(XmlKind kind)
    : tree_(std::make_shared<XmlTree>())
{
    tree_->kind = kind;
}

XmlNamespaces& Cxml::namespaces()
{
    return tree_->namespaces;
}

const XmlFault& Cxml::fault() const
{
    return tree_->fault;
}

xmlDoc* Cxml::get() const
{
    return tree_->document.get();
}

// Handles into the document before it stay good.
void Cxml::start(core::XmlDocument document)
{
    auto tree = std::make_shared<XmlTree>();
    tree->document = std::move(document);
    // The node code gets from a bare library node to its tree through this pointer. There is
    // nothing to mark when `load` starts empty or a parse has failed.
    if (tree->document)
        tree->document->_private = tree.get();
    // Kind and prefixes move on to the new tree, the fault does not.
    tree->kind = tree_->kind;
    tree->namespaces = tree_->namespaces;
    tree_ = std::move(tree);
}

int Cxml::load(std::string_view path)
{
    // The old document goes before the file is read, so an unreadable file does not leave the
    // former content in place.
    start({});
    std::string bytes;
    if (file_read(path, bytes) != 0) {
        tree_->fault.reason = last_error().message;
        return not_loaded(fault());
    }
    return parse(bytes, platform::system_path(path)); // the library looks beside it for what a schema imports
}

int Cxml::parse(std::string_view bytes, std::string_view path)
{
    XmlFault fault;
    // The kind still comes from the old tree, as the arguments are evaluated before `start` runs.
    start(parse_xml(bytes,
                    {.path = std::string{path},
                     .replaces_entities = true,
                     .refuses_doctype = tree_->kind == XmlKind::invoice,
                     .refuses_crowds = tree_->kind == XmlKind::invoice},
                    fault));
    if (get())
        return 0;
    tree_->fault = std::move(fault);
    return not_loaded(tree_->fault);
}

int Cxml::create(std::string_view root_name)
{
    start(core::XmlDocument{xmlNewDoc(nullptr)});
    if (!get())
        return error_text("XML001: Al crear objeto DOM");
    get()->encoding = xmlStrdup(xml_chars("UTF-8"));
    if (root_name.empty())
        return 0;
    // The document is in place by now, so a refused name leaves one without a root.
    if (check_xml_name(std::string{root_name}, nullptr) != 0)
        return -1;
    // A name such as "a:b" is stored whole and without a namespace, until `set_attribute` declares
    // "xmlns:a" on the root and splits it.
    xmlNode* root = xmlNewDocNode(get(), nullptr, xml_chars(std::string{root_name}), nullptr);
    xmlDocSetRootElement(get(), root);
    xmlAddChild(root, xmlNewDocText(get(), xml_chars("\n\t")));
    return 0;
}

int Cxml::save(std::string_view path, XmlEncoding encoding) const
{
    if (!get())
        return error_text("XML004: No existe objeto DOM");
    // Empty for `utf8` and for a document that knows no encoding; both are written as UTF-8.
    std::string name{encoding == XmlEncoding::as_loaded ? xml_view(get()->encoding) : ""};
    xmlChar* text = nullptr;
    int size = 0;
    xmlDocDumpMemoryEnc(get(), &text, &size, name.empty() ? "UTF-8" : name.c_str());
    Bytes owner{text};
    if (!text)
        return error_printf("XML006: Error línea %d (%s)", 0, name);
    return file_write(path, {reinterpret_cast<char*>(text), static_cast<std::size_t>(size)});
}

Cxmlnodo Cxml::root() const
{
    xmlNode* root = get() ? xmlDocGetRootElement(get()) : nullptr;
    if (!root)
        error_text("XML004: No existe objeto DOM");
    return root ? Cxmlnodo{tree_, root} : Cxmlnodo{};
}

std::vector<Cxmlnodo> Cxml::children() const
{
    std::vector<Cxmlnodo> children;
    for (xmlNode* node = get() ? get()->children : nullptr; node; node = node->next)
        children.emplace_back(tree_, node);
    return children;
}

Cxmlnodo Cxml::get_node(std::string_view path) const
{
    return root().find(path);
}

std::string Cxml::get_text(std::string_view path) const
{
    return root().text(path);
}

int Cxml::set_text(std::string_view path, std::string_view text, TextWriting writing)
{
    return root().set_text(path, text, writing);
}

int Cxml::create_node(std::string_view path)
{
    // "a\b\c" appends "c" to what "a\b" finds. "\c" leaves an empty parent path, which is the
    // root.
    std::size_t cut = path.find_last_of("\\/");
    if (cut == path.npos)
        return error_text(translate("La ruta del nuevo nodo es incompleta"));
    return add_node(path.substr(0, cut), path.substr(cut + 1)) ? 0 : -1;
}

Cxmlnodo Cxml::add_node(std::string_view path, std::string_view name)
{
    return get_node(path).append(name);
}

} // namespace exchange
