/*
 * Follows an invoice document from its creation to the check of its signature: the exact text that
 * a new one saves, the fallback for a version outside the enumeration, and signing and verifying
 * through files. The signing test points the shared users store to a temporary folder of
 * certificates, and the later steps in it rely on that store until the last line loads it anew.
 */
#include "exchange/invoices/facturae_document.hpp"

#include "core/error_record.hpp"
#include "core/settings/settings_store.hpp"
#include "exchange/invoices/sample_invoice.hpp"
#include "exchange/invoices/test_certificate.hpp"

using namespace exchange;
using core::Verdict;

namespace {

TEST(FacturaeDocument, BeginsWithWhatTheFormatFixes)
{
    TemporaryFolder folder;
    IFae document;
    ASSERT_EQ(document.new_facturae(FacturaeVersion::v3_2_1, FacturaeExtension::faceb2b), 0);
    ASSERT_EQ(document.add_invoice().set_text("InvoiceHeader\\InvoiceNumber", "7"), 0);
    ASSERT_EQ(document.save(folder / "a.xml"), 0);
    EXPECT_EQ(folder.read("a.xml"),
              "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
              "<namespace:Facturae xmlns:namespace=\"http://www.facturae.es/Facturae/2014/v3.2.1/Facturae\""
              " xmlns:namespace2=\"http://uri.etsi.org/01903/v1.2.2#\""
              " xmlns:namespace3=\"http://www.w3.org/2000/09/xmldsig#\""
              " xmlns:fb2b=\"http://www.facturae.es/Facturae/Extensions/FaceB2BExtensionv1_1\">\n\t"
              "<FileHeader><SchemaVersion>3.2.1</SchemaVersion><Modality>I</Modality>"
              "<InvoiceIssuerType>EM</InvoiceIssuerType></FileHeader><Parties/>"
              "<Invoices><Invoice><InvoiceHeader><InvoiceNumber>7</InvoiceNumber></InvoiceHeader></Invoice>"
              "</Invoices></namespace:Facturae>\n");
}

TEST(FacturaeDocument, TakesAnyOtherVersionForTheOldest)
{
    IFae document;
    ASSERT_EQ(document.new_facturae(static_cast<FacturaeVersion>(5)), 0);
    EXPECT_EQ(document.get_text("FileHeader\\SchemaVersion"), "3.1");
    // Three namespace declarations and no fourth: fb2b comes only with the extension asked for in
    // the test above.
    EXPECT_EQ(document.root().attributes().size(), 3u);
}

TEST(FacturaeDocument, IsSignedAndCheckedWithTheCertificatesOfTheInstallation)
{
    TemporaryFolder folder;
    TestCertificate{0x0A}.write_pem(folder / "a.pem");
    core::users_store().load(folder.write("usuarios.ini", "certificados=" + folder.path));
    std::string file = folder / "invoice.xml";
    // A reference, so each use shows the error of the latest call.
    const std::string& message = core::last_error().message;

    IFae document;
    ASSERT_EQ(document.parse(sample_invoice), 0);
    ASSERT_EQ(document.save_and_sign(file, "0A"), 0) << message;
    EXPECT_EQ(document.verify_file(file), Verdict::allowed) << message;

    // Saving precedes signing: with an unknown serial number the file is still overwritten, now
    // without a signature, as the next check shows.
    EXPECT_EQ(document.save_and_sign(file, "0B"), 1);
    EXPECT_EQ(message, "Error 1 al firmar: No se encuentra el certificado con NºSerie:: 0B");
    EXPECT_EQ(document.verify_file(file), Verdict::refused);
    EXPECT_EQ(message, "La firma no es válida. [20] Firma inválida: no se encontró el nodo de firma");
    EXPECT_EQ(document.sign_file(folder / "missing.xml", file, "0A"), 2);

    // An empty number does not keep the document from being signed. The signature holds, and the
    // refusal comes from the content rules, with their code 58.
    document.get_node("InvoiceNumber").set_value("");
    ASSERT_EQ(document.save_and_sign(file, "0A"), 0) << message;
    EXPECT_EQ(document.verify_file(file), Verdict::refused);
    EXPECT_EQ(message, "Formato Facturae incorrecto. [58] El número de factura es obligatorio");
    core::users_store().load();
}

} // namespace
