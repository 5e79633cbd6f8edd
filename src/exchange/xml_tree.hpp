#pragma once

#include "exchange/xml_document.hpp"
#include "platform/release.hpp"

#include <libxml/tree.h>

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace exchange {

// What a document and the handles of its nodes share.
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
    XmlNamespaces namespaces;
    std::vector<xmlNode*> replaced; // no longer in the document, but handles may still know them
};

inline std::string_view xml_view(const xmlChar* text)
{
    return text ? reinterpret_cast<const char*>(text) : "";
}

inline const xmlChar* xml_chars(const std::string& text)
{
    return reinterpret_cast<const xmlChar*>(text.c_str());
}

} // namespace exchange
