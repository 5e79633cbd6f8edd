/*
 * Starts new Facturae documents with the skeleton that the chosen version needs, and sends signing
 * and verification to either the native signer or the Java one. The caller creates the document
 * first, then adds invoices and fills in the rest, and signs at the end. The public signer field
 * decides the route at the moment of each call. Signing and verifying work on files, not on the
 * document in memory, so changes must be saved before they can be signed.
 */
#include "exchange/invoices/facturae_document.hpp"

#include "core/error_record.hpp"
#include "exchange/invoices/facturae_signer.hpp"
#include "exchange/invoices/java_signer.hpp"

namespace exchange {

using namespace core;

namespace {

struct VersionNames {
    std::string_view schema_version;
    std::string_view address;
};

// Both views point at string literals, so the result may outlive the call.
VersionNames names_of(FacturaeVersion version)
{
    switch (version) {
    case FacturaeVersion::v3_2:
        return {"3.2", "http://www.facturae.es/Facturae/2009/v3.2/Facturae"};
    case FacturaeVersion::v3_2_1:
        return {"3.2.1", "http://www.facturae.es/Facturae/2014/v3.2.1/Facturae"};
    case FacturaeVersion::v3_2_2:
        return {"3.2.2", "http://www.facturae.gob.es/formato/Versiones/Facturaev3_2_2.xml"};
    default:
        return {"3.1", "http://www.facturae.es/Facturae/2007/v3.1/Facturae"};
    }
}

} // namespace

int IFae::new_facturae(FacturaeVersion version, FacturaeExtension extension)
{
    VersionNames names = names_of(version);
    if (create("namespace:Facturae") != 0)
        return -1;
    Cxmlnodo facturae = root();
    facturae.set_attribute("xmlns:namespace", names.address);
    facturae.set_attribute("xmlns:namespace2", "http://uri.etsi.org/01903/v1.2.2#");
    facturae.set_attribute("xmlns:namespace3", signature_namespace);
    if (extension == FacturaeExtension::faceb2b)
        facturae.set_attribute("xmlns:fb2b",
                               "http://www.facturae.es/Facturae/Extensions/FaceB2BExtensionv1_1");

    facturae.set_text("FileHeader\\SchemaVersion", names.schema_version);
    // The defaults describe a single invoice issued by the seller himself. Modality "I" obliges
    // the caller to write an InvoicesCount of 1, or the content check answers 51; a batch needs
    // another modality. With "EM" no ThirdParty node is asked for.
    facturae.set_text("FileHeader\\Modality", "I");
    facturae.set_text("FileHeader\\InvoiceIssuerType", "EM");
    // These nodes are wanted although they have no text yet: add_invoice puts its nodes under
    // Invoices, and the content check answers 50 if either block is missing.
    facturae.set_text("Parties", "", {.even_empty = true});
    facturae.set_text("Invoices", "", {.even_empty = true});
    return 0;
}

Cxmlnodo IFae::add_invoice()
{
    return add_node("Invoices", "Invoice");
}

// The same name serves as input and output, so the signed file takes the place of the one just
// saved. A failed save returns its own code; any failure to sign becomes 1.
int IFae::save_and_sign(std::string_view file, std::string_view serial_number) const
{
    if (int code = save(file))
        return code;
    return sign_file(file, file, serial_number) == 0 ? 0 : 1;
}

int IFae::sign_file(std::string_view file, std::string_view signed_file, std::string_view serial_number) const
{
    int code = signer == FacturaeSigner::native ? sign_facturae(file, signed_file, serial_number)
                                                : sign_with_java(file, signed_file, serial_number);
    // The signer's own message is wrapped in a new one, as in "Error 1 al firmar: ...", while the
    // code goes back unchanged.
    if (code != 0)
        error_printf("Error %d al firmar: %s", code, last_error().message);
    return code;
}

Verdict IFae::verify_file(std::string_view file) const
{
    return signer == FacturaeSigner::native ? verify_facturae(file) : verify_with_java(file);
}

} // namespace exchange
