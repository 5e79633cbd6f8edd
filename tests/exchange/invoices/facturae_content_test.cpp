/*
 * Runs the content rules for an invoice over tables of small edits to one valid sample, and checks
 * which code and which part of the message each edit brings. Every case edits the text of
 * sample_invoice, parses the result into a new Cxml and hands it to validate_facturae_content,
 * where 0 stands for an accepted invoice. The error record is shared with the parser, so expect()
 * clears it between parsing and validation; otherwise an old message could satisfy a case.
 */
#include "exchange/invoices/facturae_content.hpp"

#include "core/error_record.hpp"
#include "exchange/invoices/sample_invoice.hpp"

#include <gtest/gtest.h>

using namespace exchange;

namespace {

struct Change {
    std::string from, to; // wherever it stands
};

struct Case {
    std::vector<Change> changes;
    int code;
    std::string reason = {}; // a part of it
};

// Renames the element instead of cutting it out. The name with its closing bracket stands in both
// the opening and the closing tag, so the text stays well formed. An opening tag with attributes
// would not match and would leave the pair unequal.
Change without(const std::string& element)
{
    return {element + ">", "Other>"};
}

void expect(const std::vector<Case>& cases)
{
    for (const Case& c : cases) {
        std::string text = sample_invoice;
        std::string changes;
        for (const auto& [from, to] : c.changes) {
            changes += from + " -> " + to + "\n";
            ASSERT_NE(text.find(from), text.npos) << from;
            // The search goes on behind the inserted text. A replacement that contains its own
            // pattern, as the tax edits below do, would otherwise be found again without end.
            for (std::size_t at = text.find(from); at != text.npos; at = text.find(from, at + to.size()))
                text.replace(at, from.size(), to);
        }
        SCOPED_TRACE(changes);
        Cxml document;
        ASSERT_EQ(document.parse(text), 0) << core::last_error().message;
        core::last_error() = {};
        EXPECT_EQ(validate_facturae_content(document), c.code) << core::last_error().message;
        EXPECT_NE(core::last_error().message.find(c.reason), text.npos) << core::last_error().message;
    }
}

TEST(FacturaeContent, ChecksHeadersAndParties)
{
    // With version 3.1 the sample passes even without account, name and number, as the case that
    // joins these four shows.
    Change oldest{">3.2<", ">3.1<"}, no_account{"<AccountToBeCredited/>", ""};
    Change no_name{">Norte<", "><"}, no_number{">7</InvoiceNumber>", "></InvoiceNumber>"};
    auto corrected = [](const std::string& method) {
        return Change{">OO</InvoiceClass>", ">CR</InvoiceClass><Corrective><CorrectionMethod>" + method +
                                                "</CorrectionMethod></Corrective>"};
    };
    expect({
        {{}, 0},
        {{without("FileHeader")}, 50, "bloque FileHeader"},
        {{without("BuyerParty")}, 50, "nodo Receptor"},
        {{without("Invoices")}, 50, "bloque Invoices"},
        {{{">1</InvoicesCount>", ">2</InvoicesCount>"}}, 51, "La modalidad es I"},
        {{{">I<", ">L<"}}, 51, "La modalidad es L"},
        {{{">I<", ">L<"}, {">1</InvoicesCount>", ">2</InvoicesCount>"}}, 0},
        {{{">EM<", ">TE<"}}, 52, "no existen los datos del tercero"},
        {{{">EM</InvoiceIssuerType>", ">TE</InvoiceIssuerType><ThirdParty/>"}},
         52,
         "Si TipoPersona de Tercero es J debe existir el nodo PersonaJuridica"},
        {{{"<InvoiceCurrencyCode>EUR</InvoiceCurrencyCode></Batch>",
           "<TotalInvoicesAmount><EquivalentInEuros/></TotalInvoicesAmount></Batch>"}},
         53,
         "euros para TotalAPagar"},
        {{{"<LegalEntity/>", ""}}, 54, "de DatosCesionFactoring es J"},
        {{no_account}, 54, "del Cesionario es 'Transferencia'"},
        {{{">esp<", ">FRA<"}}, 55, "debe ser ESP"},
        {{{">ESP<", ">FRA<"}}, 56, "debe ser ESP"},
        {{no_name}, 56, "razón social"},
        {{{"<SellerParty><PersonTypeCode>J",
           "<SellerParty><Individual><Name>Ana</Name></Individual><PersonTypeCode>F"}},
         56,
         "nombre y apellido"},
        {{{"<Individual/>", ""}}, 57, "de Receptor es F debe existir el nodo PersonaFisica"},
        {{no_number}, 58},
        {{oldest, no_account, no_name, no_number}, 0},
        {{{">OO<", ">OR<"}}, 59},
        {{corrected("04")}, 0},
        {{corrected("05")}, 60},
        {{{">EUR</TaxCurrencyCode>", ">USD</TaxCurrencyCode>"}}, 62},
    });
}

TEST(FacturaeContent, ChecksTheArithmetic)
{
    // The line Arena is 4 * 25 = 100.00, less 7.00 and 1.00, plus 3.00, which gives 95.00. There
    // 95.02 still passes and 94.97 does not, whereas the total before taxes, 97.50 - 2.00 + 0.50 =
    // 96.00, may not be off even by 0.01. Cal costs 2 * 1.2475 = 2.495, rounded to 2.50. A cost
    // and a price of 1e999 both overflow a double and must still be refused. Missing totals matter
    // only where there are items.
    expect({
        {{{">2.50</TotalCost>", ">2.49</TotalCost>"}},
         63,
         "CosteTotal del detalle Cal de la factura número 7 no es igual a Cantidad * "
         "PrecioUnitarioSinImpuestos, debería ser : 2.50"},
        {{{">2.50<", ">1e999<"}, {">1.2475<", ">1e999<"}}, 63},
        {{{">7.00<", ">7.01<"}}, 64, "descuento Obra del detalle Arena"},
        {{{">3.00<", ">2.99<"}}, 64, "recargo Porte del detalle Arena"},
        {{{">95.00</Gross", ">95.02</Gross"}}, 0},
        {{{">95.00</Gross", ">94.97</Gross"}}, 65, "debería ser : 95.00"},
        {{without("InvoiceTotals")}, 69},
        {{without("InvoiceTotals"), without("Items")}, 0},
        {{{">97.50<", ">97.53<"}}, 70, "debería ser : 97.50"},
        {{{">0.50<", ">0.51<"}}, 71, "TotalCargosGenerales, debería ser : 96.01"},
        {{{">5.00</TotalTaxes", ">-5.00</TotalTaxes"}}, 71, "no mayor o igual que cero"},
        {{{">111.16<", ">111.17<"}}, 71, "debería ser : 111.16"},
        {{without("AccountToBeDebited")}, 72, "CuentaCargo"},
        {{{"<BranchInSpainAddress><CountryCode>ESP", "<BranchInSpainAddress><CountryCode>"}}, 72, "ESP"},
    });
}

TEST(FacturaeContent, ChecksTheTaxes)
{
    // Tax code 01 stands only in the invoice's own taxes and 03 only in the line Arena, so the
    // code picks the level that is edited.
    auto in_total = [](const std::string& more) {
        return Change{"01</TaxTypeCode>", "01</TaxTypeCode>" + more};
    };
    auto in_line = [](const std::string& more) {
        return Change{"03</TaxTypeCode>", "03</TaxTypeCode>" + more};
    };
    // The batch keeps EUR; only the invoice's currency changes, which makes the amounts in euros
    // compulsory.
    Change dollars{"<InvoiceIssueData><InvoiceCurrencyCode>EUR",
                   "<InvoiceIssueData><InvoiceCurrencyCode>USD"};
    std::string special = "<SpecialTaxableBase/>", surcharge = "<EquivalenceSurcharge/>";
    expect({
        {{dollars}, 0},
        {{without("EquivalentInEuros")}, 0},
        {{dollars, without("EquivalentInEuros")}, 66, "para la base imponible de ImpuestosRetenidos"},
        {{dollars, {"<EquivalentInEuros>5.00</EquivalentInEuros>", ""}},
         71,
         "la cuota de ImpuestosRetenidos"},
        {{dollars, in_line("<TaxAmount/>")}, 68, "para la cuota de ImpuestosRepercutidos"},
        {{dollars, in_total("<EquivalenceSurchargeAmount/>")}, 71, "para la cuota del recargo"},
        {{in_line(surcharge)}, 67, "impuesto 03 del detalle 'Arena' de la factura número 7 es obligatoria"},
        {{in_line(surcharge), {"TaxesOutputs>", "TaxesOutput>"}}, 67},
        {{in_total(surcharge)}, 71, "impuesto 01 de la factura número 7 es obligatoria"},
        {{in_total(special)}, 67, "obligatoria en todas las líneas"},
        {{in_line(special)}, 71, "obligatoria en todas las líneas"},
        {{in_line(special), in_total(special)}, 71, "La cuota especial"},
        {{in_line(special), in_total(special + "<SpecialTaxAmount/>")}, 0},
    });
}

} // namespace
