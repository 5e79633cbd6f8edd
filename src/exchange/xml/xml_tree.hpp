#pragma once

#include "exchange/xml/xml_document.hpp"

#include <libxml/tree.h>

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace exchange {

// What a document and the handles of its nodes share; the library's document points back to it.
struct XmlTree {
    XmlTree() = default;
    XmlTree(const XmlTree&) = delete;
    XmlTree& operator=(const XmlTree&) = delete;
    ~XmlTree()
    {
        for (xmlNode* node : replaced)
            xmlFreeNode(node);
    }

    core::XmlDocument document;
    XmlKind kind = XmlKind::any;
    XmlNamespaces namespaces;
    core::XmlFault fault;
    std::vector<xmlNode*> replaced; // no longer in the document, but handles may still know them
};

// -1 with a recorded error for a name that no file can hold. The place may be null.
int check_xml_name(const std::string& name, const xmlNode* place);

inline std::string_view xml_view(const xmlChar* text)
{
    return text ? reinterpret_cast<const char*>(text) : "";
}

inline bool is_signature(const xmlNode* node)
{
    return node->type == XML_ELEMENT_NODE && xml_view(node->name) == "Signature" && node->ns &&
           xml_view(node->ns->href) == signature_namespace;
}

inline const xmlChar* xml_chars(const std::string& text)
{
    return reinterpret_cast<const xmlChar*>(text.c_str());
}

} // namespace exchange
