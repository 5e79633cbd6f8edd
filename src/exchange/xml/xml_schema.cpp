#include "exchange/xml/xml_schema.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/path.hpp"
#include "core/translation/translation.hpp"
#include "exchange/xml/xml_tree.hpp"
#include "platform/release.hpp"

#include <libxml/parser.h>
#include <libxml/xmlschemas.h>
#include <libxml/xmlschemastypes.h>

#include <memory>
#include <mutex>

namespace exchange {

using namespace core;

namespace {

using SchemaParser = std::unique_ptr<xmlSchemaParserCtxt, platform::Release<xmlSchemaFreeParserCtxt>>;
using Schema = std::unique_ptr<xmlSchema, platform::Release<xmlSchemaFree>>;
using Validation = std::unique_ptr<xmlSchemaValidCtxt, platform::Release<xmlSchemaFreeValidCtxt>>;

// The step is the one in which a file is read.
void report(std::string_view what, std::string_view path, int step, const XmlFault& error)
{
    error_printf("%s %s (location=%d) %s %d: %s", translate(what), path, step, translate("Línea"), error.line,
                 error.reason);
}

Verdict refused(std::string_view xml_file, const XmlFault& error)
{
    report("Se produjo un error al leer el documento XML", xml_file, 4, error);
    return Verdict::refused;
}

// Imported schemas are read by the library's own loader, which would follow addresses on the net.
// It is one for the whole process; every reader here refuses them anyway. The built-in types are
// made without a lock, so that happens here too.
void prepare_library()
{
    static std::once_flag done;
    std::call_once(done, [] {
        xmlSetExternalEntityLoader(xmlNoNetExternalEntityLoader);
        xmlSchemaInitTypes();
    });
}

// Schemas name others by their address on the net.
void look_beside(const Cxml& schema)
{
    for (Cxmlnodo& part : schema.root().children()) {
        std::string address = part.attribute("schemaLocation");
        if (address.find("://") != std::string::npos)
            part.set_attribute("schemaLocation", path_file_name(address));
    }
}

} // namespace

Verdict validate_xml_schema(std::string_view xml_file, std::string_view schema_file)
{
    if (!file_exists(xml_file) || !file_exists(schema_file))
        return Verdict::allowed;
    Cxml schema_document;
    if (schema_document.load(schema_file) != 0) {
        error_printf("%s %s", translate("Error al abrir el esquema XSD"), schema_file);
        return Verdict::failed;
    }
    look_beside(schema_document);

    prepare_library();
    XmlFault error;
    SchemaParser parser{xmlSchemaNewDocParserCtxt(schema_document.get())};
    xmlSchemaSetParserStructuredErrors(parser.get(), keep_first_fault, &error);
    Schema schema{xmlSchemaParse(parser.get())};
    if (!schema) {
        report("Se produjo un error al leer el esquema XSD", schema_file, 5, error);
        return Verdict::failed;
    }

    Cxml document{XmlKind::invoice};
    if (document.load(xml_file) != 0)
        return refused(xml_file, document.fault());
    Validation validation{xmlSchemaNewValidCtxt(schema.get())};
    xmlSchemaSetValidStructuredErrors(validation.get(), keep_first_fault, &error);
    if (xmlSchemaValidateDoc(validation.get(), document.get()) == 0)
        return Verdict::allowed;
    return refused(xml_file, error);
}

} // namespace exchange
