#pragma once

#include "exchange/xml/xml_document.hpp"
#include "platform/release.hpp"

#include <libxml/tree.h>
#include <libxml/xmlerror.h>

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

    std::unique_ptr<xmlDoc, platform::Release<xmlFreeDoc>> document;
    XmlKind kind = XmlKind::any;
    XmlNamespaces namespaces;
    XmlFault fault;
    std::vector<xmlNode*> replaced; // no longer in the document, but handles may still know them
};

// A handler for the library's errors, which is given an XmlFault.
void keep_first_fault(void* fault, xmlError* error);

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
