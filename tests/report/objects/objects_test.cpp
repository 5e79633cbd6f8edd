#include "cube/cube_control.hpp"
#include "exchange/invoices/sample_invoice.hpp"
#include "exchange/invoices/test_certificate.hpp"
#include "exchange/invoices/xades_signing.hpp"
#include "forms/form.hpp"
#include "forms/upper_rooms.hpp"
#include "report/objects/objects.hpp"
#include "report/report_fixture.hpp"

namespace report {

using Objects = ReportTest;

TEST_F(Objects, AChartIsDrawnWithItsTitleAndCategoriesAndRefusesOtherTypes)
{
    const Texts texts =
        printed(R"(var g = dibgrf(); g.tipo(2); g.ROTULOG("Ventas"); g.categorias(["5%", "Feb"]);
        g.serie("Norte", [1, 2]); p.campo(g); g = null; p.linea("v80");)");
    for (const char* word : {"Ventas", "5%", "Norte"})
        EXPECT_NE(texts.at(0).find(word), std::string::npos) << word << " in " << texts[0];
    for (const char* wrong :
         {"dibgrf().tipo(1.5)", "dibgrf().serie([1], 'a')", "p.campo({})", "p.hor(1, 'b', 2)"})
        EXPECT_NE(run(11, wrong), "") << wrong;
}

TEST_F(Objects, ABarcodeWrittenAgainToTheSameFileIsAnotherPicture)
{
    printed(
        R"(for (var i = 1; i <= 2; i++) { QRCode("factura " + i, publico("qr.png")); p.grafico(publico("qr.png"), "v-40"); p.linea(); p.pagina(); })");
    EXPECT_EQ(shell("cd " + home.path +
                    "; pdftoppm -r 100 -gray out.pdf page; zbarimg -q --nodbus page-1.pgm page-2.pgm")
                  .output,
              "QR-Code:factura 1\nQR-Code:factura 2\n");
}

TEST_F(Objects, ALogoIsStoredOnceForAllPages)
{
    printed(
        R"(function paginicia() { p.grafico(logo, "v20"); p.linea(); } for (var i = 0; i < 5; i++) { p.linea(); p.pagina(); })",
        "var logo = publico('logo.png'); QRCode('logo', logo);");
    EXPECT_EQ(shell("pdfimages -list " + pdf + " | awk 'NR > 2 { print $11 }' | uniq -c | awk '{ print $1 }'")
                  .output,
              "5\n");
}

TEST_F(Objects, APlanHasNoDarkBackgroundOnPaper)
{
    home.write("plan.dxf", "0\nSECTION\n2\nENTITIES\n0\nLINE\n10\n0\n20\n0\n11\n9\n21\n9\n0\nEOF\n");
    printed("p.grafico(publico('plan.dxf')); p.linea();");
    const std::string grey = shell("pdftoppm -r 20 -gray " + pdf).output;
    const auto dark = std::ranges::count_if(grey, [](unsigned char level) { return level < 128; });
    EXPECT_LT(dark, std::ssize(grey) / 20);
}

TEST_F(Objects, CellsSpanColumnsAndTablesTakeTheirWidth)
{
    printed(
        R"(p.tabla("20 30 -1"); p.campo("wide", "c2"); var t = p.subtabla("-1 -1"); t.campo(); t.campo("half"); t.linea(); p.campo("dropped"); p.linea();)");
    EXPECT_EQ(shell("pdftotext -bbox " + pdf + " - | grep -o 'xMin=\"[0-9]*'").output,
              "xMin=\"56\nxMin=\"382\n"); // 20 and 135 mm
}

TEST_F(Objects, ACubeOfTheScriptsRowsIsSavedWithoutWindowsOrShownWithATitle)
{
    const std::string cube =
        R"(var c = cubo(); c.dimver("Obra", "", 0); c.hecho("Importe", "", 0, 1); c.dimnom("Obra"); c.dimnom("Importe");
        c.dimdat([["Puente", 10], ["Nave", 5]]);)";
    EXPECT_EQ(run(11, cube + "c.presenta(publico('obras.cube'));"), "");
    EXPECT_NE(home.read("obras.cube"), "(missing)");
    EXPECT_NE(run(11, cube + "c.presenta('/dev/null/obras.cube');"), "");
    EXPECT_NE(run(11, cube + "c.conexion('Driver=missing'); c.consulta('x'); c.presenta(publico('a.cube'));"),
              "");

    cube::register_controls(forms::upper_rooms());
    core::set_no_window_mode(false);
    EXPECT_EQ(run(11, cube + "c.presenta('Obras de 2026');"), "");
    ASSERT_EQ(forms::open_forms().size(), 1u);
    EXPECT_EQ(forms::open_forms()[0]->window().text(), "Cuadro de mando - Obras de 2026");
    window::this_desktop().close_all();
    EXPECT_NE(run(11, "cubo().hecho('a', 'b', 1.5, 1)"), "");
}

TEST_F(Objects, AnAlteredInvoiceHasAWrongSignature)
{
    using namespace exchange;
    platform::create_folder(home / "store");
    TestCertificate{1}.write_pem(home / "store/a.pem");
    CertificateStoreSet store;
    store.open({home / "store", ""});
    ASSERT_EQ(sign_xml_file(home.write("plain.xml", sample_invoice), home / "signed.xml",
                            *store.find_by_serial("01")),
              0);
    std::string altered = home.read("signed.xml");
    altered.insert(altered.find("</InvoiceNumber>"), "9");
    home.write("altered.xml", altered);
    auto status = [&](const char* file) {
        return certificate_information(home / file).array()->at(0).to_int();
    };
    EXPECT_EQ(status("altered.xml"), 0);
    core::state_store().set("xml_valida", "1");
    EXPECT_EQ(status("signed.xml"), 0);
    EXPECT_EQ(status("altered.xml"), 1);
    EXPECT_TRUE(certificate_information(home / "altered.xml")
                    .array()
                    ->at(1)
                    .to_text()
                    .ends_with("\tFirma incorrecta"));
}

} // namespace report
