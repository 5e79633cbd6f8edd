#pragma once

#include "platform/release.hpp"

#include <memory>
#include <string>
#include <string_view>

struct _xmlDoc;
struct _xmlError;

namespace core {

// What is wrong in a text; later faults mostly follow from the first.
struct XmlFault {
    int line = 0;
    int column = 0;
    std::string reason;
};

// A handler for the library's errors, which is given an XmlFault.
void keep_first_fault(void* fault, _xmlError* error);

struct XmlReading {
    std::string path = {};          // of the text: the library looks beside it for what a schema imports
    bool is_utf8 = false;           // whatever the text declares
    bool replaces_entities = false; // by the texts that it declares for them itself
    bool refuses_doctype = false;   // whose entities and default attributes could fill any memory
    bool refuses_crowds = false;    // of attributes, since each is compared with all others of its element
};

void free_xml(_xmlDoc* document);
using XmlDocument = std::unique_ptr<_xmlDoc, platform::Release<free_xml>>;

// The document, whole, or nothing and what is wrong with it. Nothing that it points to is ever loaded.
XmlDocument parse_xml(std::string_view bytes, const XmlReading& reading, XmlFault& fault);

} // namespace core
