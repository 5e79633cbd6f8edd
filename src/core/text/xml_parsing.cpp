#include "core/text/xml_parsing.hpp"

#include "core/text/encoding.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"

#include <libxml/SAX2.h>
#include <libxml/parser.h>

#include <limits>

namespace core {

namespace {

using Parser = std::unique_ptr<xmlParserCtxt, platform::Release<xmlFreeParserCtxt>>;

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
    *static_cast<XmlFault*>(parser->_private) = {.line = xmlSAX2GetLineNumber(parser),
                                                 .reason = translate("DOCTYPE no permitido")};
    parser->wellFormed = false;
    xmlStopParser(parser);
}

// A text may be as long as its file. Only here: everywhere else the limits keep a short file from
// growing without end.
void add_text(void* context, const xmlChar* text, int size)
{
    auto* parser = static_cast<xmlParserCtxt*>(context);
    const int options = parser->options;
    parser->options |= XML_PARSE_HUGE;
    xmlSAX2Characters(parser, text, size);
    parser->options = options;
}

bool is_crowded_tag(std::string_view tag)
{
    constexpr int most_attributes = 256;
    constexpr std::size_t shortest_attribute = 5; // " a=''"
    if (tag.size() < most_attributes * shortest_attribute || tag.starts_with("<!"))
        return false;
    int attributes = 0;
    char quote = 0;
    for (char c : tag) {
        if (quote)
            quote = c == quote ? 0 : quote;
        else if (c == '"' || c == '\'')
            quote = c;
        else if (c == '>')
            return false;
        else if (c == '=' && ++attributes > most_attributes)
            return true;
    }
    return false;
}

// No tag holds a "<", so whatever else the text has, the count begins anew with each tag.
bool has_crowded_tag(std::string_view text)
{
    for (std::size_t tag = text.find('<'), next = 0; tag != text.npos; tag = next) {
        next = text.find('<', tag + 1);
        if (is_crowded_tag(text.substr(tag, next - tag)))
            return true;
    }
    return false;
}

int read_part(void* rest, char* buffer, int size)
{
    auto& bytes = *static_cast<std::string_view*>(rest);
    const std::size_t count = bytes.copy(buffer, static_cast<std::size_t>(size));
    bytes.remove_prefix(count);
    return static_cast<int>(count);
}

} // namespace

void keep_first_fault(void* fault, xmlError* error)
{
    XmlFault& first = *static_cast<XmlFault*>(fault);
    if (first.reason.empty() && error->level >= XML_ERR_ERROR && error->message)
        first = {error->line, error->int2, str_trim(as_utf8(std::string{error->message}))};
}

void free_xml(xmlDoc* document)
{
    xmlFreeDoc(document);
}

XmlDocument parse_xml(std::string_view bytes, const XmlReading& reading, XmlFault& fault)
{
    fault = {};
    Parser parser{xmlNewParserCtxt()};
    if (!parser || bytes.size() > std::numeric_limits<int>::max()) {
        fault.reason = translate("No hay memoria suficiente");
        return {};
    }
    if (reading.refuses_crowds && has_crowded_tag(bytes)) {
        fault.reason = translate("Un elemento XML tiene demasiados atributos");
        return {};
    }
    parser->_private = &fault;
    if (reading.replaces_entities)
        parser->sax->entityDecl = declare_own_entity;
    parser->sax->characters = parser->sax->ignorableWhitespace = add_text;
    if (reading.refuses_doctype)
        parser->sax->internalSubset = refuse_doctype;
    parser->sax->serror = [](void* parser, xmlError* error) {
        keep_first_fault(static_cast<xmlParserCtxt*>(parser)->_private, error);
    };
    const int options = XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING |
                        (reading.is_utf8 ? XML_PARSE_IGNORE_ENC : 0) |
                        (reading.replaces_entities ? XML_PARSE_NOENT : 0);
    // In parts: of a long text in another encoding than UTF-8, the library takes no more than 10 MB at once.
    XmlDocument document{xmlCtxtReadIO(parser.get(), read_part, nullptr, &bytes,
                                       reading.path.empty() ? nullptr : reading.path.c_str(),
                                       reading.is_utf8 ? "UTF-8" : nullptr, options)};
    // After some faults the library stops to take in what it reads and still hands back what it had.
    if (parser->disableSAX)
        document.reset();
    return document;
}

} // namespace core
