/*
 * Converts between XML text and a bundle of named values. Reading walks the libxml2 tree depth
 * first: read_element builds the value of an element, and add_member files each child's value
 * under its name. Writing is a mutual recursion in which append_member writes the tags and
 * append_content what stands between them, going back to write_to for a nested bundle. A text that
 * cannot be parsed ends in an exception.
 */
#include "variant/xml_format.hpp"

#include "core/text/text_printf.hpp"
#include "core/text/xml_parsing.hpp"

#include <libxml/tree.h>
#include <stdexcept>

namespace vti {

namespace {

std::string_view view(const xmlChar* text)
{
    return text ? reinterpret_cast<const char*>(text) : "";
}

std::string_view line_at(std::string_view text, int line)
{
    // Lines count from 1. A number past the end gives the last line, and one below 1 the first.
    for (; line > 1 && text.find('\n') != text.npos; --line)
        text.remove_prefix(text.find('\n') + 1);
    return text.substr(0, text.find('\n'));
}

std::string error_report(std::string_view text, const core::XmlFault& fault)
{
    std::string border = "\n" + std::string(77, '*') + "\n";
    return border + "XML:\n" + std::string{text} + "\n\nINFORMACION DEL ERROR:\n" +
           core::text_printf("Source:%s\nReason:%s\nLine:%d\nColumn:%d\n", line_at(text, fault.line),
                             fault.reason, fault.line, fault.column) +
           border;
}

// A second member of a name makes an array of both.
void add_member(std::string_view name, avariant value, ibundle& bundle)
{
    // The first value is stored as it is, so 1 stays 1; a second makes [1, 2], and a third is
    // appended to that.
    if (!bundle.has(name)) {
        bundle[name] = std::move(value);
        return;
    }
    avariant& member = bundle[name];
    if (!member.is<ivarray>())
        member = ivarray::of(std::move(member));
    member.get<ivarray>().add(std::move(value));
}

// The content decides the kind of value: a bundle if there is a child element, else the joined
// text, else an empty value. Text x, an element b and text y give a bundle with b and, under the
// empty name, the array [x, y].
avariant read_element(const xmlNode& element)
{
    ibundle members;
    std::string text;
    bool has_elements = false;
    for (const xmlNode* node = element.children; node; node = node->next) {
        if (node->type == XML_ELEMENT_NODE) {
            has_elements = true;
            add_member(view(node->name), read_element(*node), members);
        } else if ((node->type == XML_TEXT_NODE || node->type == XML_CDATA_SECTION_NODE) &&
                   !xmlIsBlankNode(node)) {
            text += view(node->content);
            add_member("", view(node->content), members);
        }
    }
    avariant value;
    if (has_elements)
        value = std::move(members);
    else if (!text.empty())
        value = std::move(text);
    // Attributes are added to whichever value came out, so an element without content still
    // carries them.
    for (const xmlAttr* attribute = element.properties; attribute; attribute = attribute->next) {
        std::string content;
        for (const xmlNode* node = attribute->children; node; node = node->next)
            content += node->type == XML_TEXT_NODE ? view(node->content) : "";
        value.add_attribute(view(attribute->name), std::move(content));
    }
    return value;
}

void append_escaped(std::string_view value, std::string& text)
{
    // Quotes are escaped too because append_member uses this inside double quotes. Bytes of longer
    // UTF-8 characters never equal these ASCII ones and pass through.
    for (char c : value) {
        switch (c) {
        case '&':
            text += "&amp;";
            break;
        case '<':
            text += "&lt;";
            break;
        case '>':
            text += "&gt;";
            break;
        case '"':
            text += "&quot;";
            break;
        case '\'':
            text += "&apos;";
            break;
        default:
            text += c;
        }
    }
}

} // namespace

int XmlFormat::parse(std::string_view text, ibundle& document) const
{
    core::XmlFault fault;
    const core::XmlDocument parsed = core::parse_xml(text, {.is_utf8 = true, .refuses_crowds = true}, fault);
    if (!parsed)
        throw std::runtime_error(error_report(text, fault));
    const xmlNode* root = xmlDocGetRootElement(parsed.get());
    if (!root)
        throw std::runtime_error("No se pudo obtener nodo raíz del XML");
    add_member(view(root->name), read_element(*root), document);
    return 0;
}

void XmlFormat::write_to(const ibundle& document, std::string& text) const
{
    for (const auto& [key, value] : document) {
        // An array gets no element of its own: x = [1, 2] becomes two neighbouring x elements,
        // which parse joins again. An array of one comes back as a plain value, and an empty one
        // leaves no trace.
        if (const ivarray* elements = value.get_if<ivarray>())
            append_content(name_of(key), *elements, text);
        else
            append_member(name_of(key), value, text);
    }
}

void XmlFormat::append_member(std::string_view name, const avariant& value, std::string& text) const
{
    text.append("<").append(name);
    for (const auto& [attribute, content] : value.attributes()) {
        text.append(" ").append(attribute).append("=\"");
        append_escaped(content.to_string(), text);
        text += '"';
    }
    text += '>';
    append_content(name, value, text);
    text.append("</").append(name).append(">");
}

void XmlFormat::append_content(std::string_view name, const ivariant& value, std::string& text) const
{
    // The zero padding keeps dates and times at a fixed width: a time of 90507 is written as
    // 090507.
    if (const auto* bundle = value.get_if<ibundle>())
        write_to(*bundle, text);
    else if (const auto* array = value.get_if<ivarray>())
        for (const avariant& element : *array)
            append_member(name, element, text);
    else if (const auto* date = value.get_if<idate>())
        text += core::text_printf("%08d", date->yyyymmdd());
    else if (const auto* time = value.get_if<itime>())
        text += core::text_printf("%06d", time->hhmmss());
    else
        append_escaped(value.to_string(), text);
}

} // namespace vti
