#include "exchange/xml/xml_document.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/text/encoding.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "exchange/xml/xml_tree.hpp"
#include "platform/path.hpp"

#include <libxml/SAX2.h>
#include <libxml/parser.h>

namespace exchange {

using namespace core;

namespace {

using Parser = std::unique_ptr<xmlParserCtxt, platform::Release<xmlFreeParserCtxt>>;
using Bytes = std::unique_ptr<xmlChar, platform::Release<[](xmlChar* bytes) { xmlFree(bytes); }>>;

// An entity that stands in another file is never declared, so nothing can load it.
void declare_own_entity(void* parser, const xmlChar* name, int type, const xmlChar* public_id,
                        const xmlChar* system_id, xmlChar* content)
{
    if (!system_id)
        xmlSAX2EntityDecl(parser, name, type, public_id, system_id, content);
}

void refuse_doctype(void* context, const xmlChar*, const xmlChar*, const xmlChar*)
{
    auto* parser = static_cast<xmlParserCtxt*>(context);
    *static_cast<XmlFault*>(parser->_private) = {xmlSAX2GetLineNumber(parser),
                                                 translate("DOCTYPE no permitido")};
    parser->wellFormed = false;
    xmlStopParser(parser);
}

int not_loaded(const XmlFault& fault)
{
    return error_printf("XML003: Error línea %d (%s)", fault.line, fault.reason);
}

} // namespace

void keep_first_fault(void* fault, xmlError* error)
{
    XmlFault& first = *static_cast<XmlFault*>(fault);
    if (first.reason.empty() && error->level >= XML_ERR_ERROR && error->message)
        first = {error->line, str_trim(as_utf8(std::string{error->message}))};
}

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
void Cxml::start(xmlDoc* document)
{
    auto tree = std::make_shared<XmlTree>();
    tree->document.reset(document);
    if (document)
        document->_private = tree.get();
    tree->kind = tree_->kind;
    tree->namespaces = tree_->namespaces;
    tree_ = std::move(tree);
}

int Cxml::load(std::string_view path)
{
    start(nullptr);
    std::string bytes;
    if (file_read(path, bytes) != 0) {
        tree_->fault.reason = last_error().message;
        return not_loaded(fault());
    }
    return parse(bytes, platform::system_path(path)); // the library looks beside it for what a schema imports
}

int Cxml::parse(std::string_view bytes, std::string_view path)
{
    Parser parser{xmlNewParserCtxt()};
    if (!parser)
        return error_text("XML001: Al crear objeto DOM");
    parser->sax->entityDecl = declare_own_entity;
    if (tree_->kind == XmlKind::invoice)
        parser->sax->internalSubset = refuse_doctype;
    XmlFault first;
    parser->_private = &first;
    parser->sax->serror = [](void* parser, xmlError* error) {
        keep_first_fault(static_cast<xmlParserCtxt*>(parser)->_private, error);
    };
    constexpr int options = XML_PARSE_NONET | XML_PARSE_NOENT | XML_PARSE_NOERROR | XML_PARSE_NOWARNING;
    start(xmlCtxtReadMemory(parser.get(), bytes.data(), static_cast<int>(bytes.size()),
                            std::string{path}.c_str(), nullptr, options));
    if (get())
        return 0;
    tree_->fault = std::move(first);
    return not_loaded(fault());
}

int Cxml::create(std::string_view root_name)
{
    start(xmlNewDoc(nullptr));
    if (!get())
        return error_text("XML001: Al crear objeto DOM");
    get()->encoding = xmlStrdup(xml_chars("UTF-8"));
    if (root_name.empty())
        return 0;
    if (check_xml_name(std::string{root_name}, nullptr) != 0)
        return -1;
    xmlNode* root = xmlNewDocNode(get(), nullptr, xml_chars(std::string{root_name}), nullptr);
    xmlDocSetRootElement(get(), root);
    xmlAddChild(root, xmlNewDocText(get(), xml_chars("\n\t")));
    return 0;
}

int Cxml::save(std::string_view path, XmlEncoding encoding) const
{
    if (!get())
        return error_text("XML004: No existe objeto DOM");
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
