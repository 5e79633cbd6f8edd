#include "exchange/facturae_document.hpp"

#include "temporary_folder.hpp"

using namespace exchange;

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
    EXPECT_EQ(document.root().attributes().size(), 3u);
}

} // namespace
