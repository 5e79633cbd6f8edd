#include "core/text/text.hpp"
#include "editor/viewers/mail_file.hpp"

#include <libxml/HTMLparser.h>

#include <memory>

namespace editor {

namespace {

using core::is_one_of;

std::string_view view_of(const xmlChar* text)
{
    return text ? reinterpret_cast<const char*>(text) : "";
}

void end_line(std::string& text)
{
    if (text.ends_with(' '))
        text.pop_back();
    text += '\n';
}

void append_words(std::string& text, std::string_view words)
{
    for (char byte : words)
        if (!core::is_blank(byte))
            text += byte;
        else if (!text.empty() && !core::is_blank(text.back()))
            text += ' ';
}

// The parser limits how deep elements lie.
void append_text(std::string& text, const xmlNode* node, bool keeps_blanks)
{
    for (; node; node = node->next) {
        const std::string_view name = view_of(node->name);
        if (node->type == XML_TEXT_NODE && keeps_blanks)
            text += view_of(node->content);
        else if (node->type == XML_TEXT_NODE)
            append_words(text, view_of(node->content));
        if (node->type != XML_ELEMENT_NODE || is_one_of(name, "head", "script", "style"))
            continue;
        const bool is_block = is_one_of(name, "p", "div", "tr", "li", "pre", "blockquote", "hr", "h1", "h2",
                                        "h3", "h4", "h5", "h6");
        auto is_in_line = [&] { return !text.empty() && text.back() != '\n'; };
        if (name == "br" || (is_block && is_in_line()))
            end_line(text);
        else if (is_one_of(name, "td", "th") && is_in_line())
            text += '\t';
        append_text(text, node->children, keeps_blanks || name == "pre");
        if (is_block && is_in_line())
            end_line(text);
    }
}

} // namespace

std::string text_of_html(std::string_view html)
{
    constexpr int options = HTML_PARSE_RECOVER | HTML_PARSE_NOERROR | HTML_PARSE_NOWARNING |
                            HTML_PARSE_NONET | HTML_PARSE_IGNORE_ENC;
    const std::unique_ptr<xmlDoc, decltype(&xmlFreeDoc)> document{
        htmlReadMemory(html.data(), static_cast<int>(html.size()), nullptr, "UTF-8", options), xmlFreeDoc};
    std::string text;
    if (document)
        append_text(text, document->children, false);
    return core::str_rtrim(text);
}

} // namespace editor
