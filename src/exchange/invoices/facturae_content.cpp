/*
 * Validates a Facturae document by walking its tree from the top: the file header first, then the
 * seller and buyer, then each invoice in turn. Every check answers 0 or a rule code, and the first
 * code other than 0 travels straight back up to the caller, so a single fault is reported per run.
 * The schema version read at the start is passed down because 3.1 skips some of the demands. The
 * instalment check is shared through the facturae_rules namespace, and the arithmetic of an
 * invoice is handed on to check_invoice_amounts.
 */
#include "exchange/invoices/facturae_content.hpp"

#include "core/text/collation.hpp"
#include "core/text/ends.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "exchange/invoices/facturae_rules.hpp"

namespace exchange {

using namespace core;
using namespace facturae_rules;

namespace {

// Version 3.1 asks for less than those after it.
enum class Rules { of_3_1, current };

// How the messages call somebody, and the code of the rules about him.
struct Role {
    // Goes into the messages only. Nodes are looked up by their English names, while the messages
    // use the Spanish ones.
    std::string_view name;
    int code;
};
// The code is what a faulty identification or a wrong country in the party's own address answers.
// Administrative centres answer 55 instead, whichever party they belong to.
constexpr Role third_party{"Tercero", 52};
constexpr Role assignee{"DatosCesionFactoring", 54};
constexpr Role seller{"Emisor", 56};
constexpr Role buyer{"Receptor", 57};

// Whether an identification must also carry a name, or merely the node for its kind of person.
enum class Names { optional, required };

// A party without a node of that name passes, since only a national address is bound to a country.
// Case is ignored, so "esp" is accepted. The caller gives the code because the same rule serves
// parties, centres and bank branches.
int check_country_code(const Cxmlnodo& owner, std::string_view address_name, int code)
{
    Cxmlnodo address = owner.find(address_name);
    if (address && !same_in_any_case(address.text("CountryCode"), "ESP"))
        return broken(code, translate("El código del país de una dirección nacional debe ser ESP"));
    return 0;
}

// Only the seller is ever asked for his names.
int check_party_identification(const Cxmlnodo& party, Role role, Names names = Names::optional)
{
    // Anything that does not begin with "F", an empty type included, is treated as a legal entity.
    // A party of type "F" that holds just a LegalEntity node is therefore refused.
    bool is_individual = begins_with(party.text("PersonTypeCode"), "F");
    Cxmlnodo person = party.find(is_individual ? "Individual" : "LegalEntity");
    if (!person)
        return broken(role.code, translate_printf("Si TipoPersona de %s es %s debe existir el nodo %s",
                                                  role.name, is_individual ? "F" : "J",
                                                  is_individual ? "PersonaFisica" : "PersonaJuridica"));
    // An individual needs both the name and the first surname; a legal entity needs its corporate
    // name.
    if (names == Names::required) {
        if (is_individual && (person.text("Name").empty() || person.text("FirstSurname").empty()))
            return broken(role.code, translate("Debe indicarse nombre y apellido del emisor"));
        if (!is_individual && person.text("CorporateName").empty())
            return broken(role.code, translate("No se indicó la razón social del emisor"));
    }
    return check_country_code(person, "AddressInSpain", role.code);
}

// The modality and the count must agree: "I" goes with exactly 1 invoice and any other modality
// with 2 or more. "I" with 3 invoices and "L" with 1 both answer 51, and a count of 0 fails either
// way.
int check_modality(const Cxmlnodo& header)
{
    int count = text_to_int_plain(header.text("Batch\\InvoicesCount"));
    bool is_single = begins_with(header.text("Modality"), "I");
    if (is_single && count != 1)
        return broken(51, translate("La modalidad es I pero el número de total de facturas no es 1"));
    if (!is_single && count <= 1)
        return broken(51,
                      translate("La modalidad es L pero el número de total de facturas no es mayor que 1"));
    return 0;
}

// The third party's data is looked at only when the issuer type is "TE"; with any other type the
// node is ignored even if present.
int check_third_party(const Cxmlnodo& header)
{
    if (!same_in_any_case(header.text("InvoiceIssuerType"), "TE"))
        return 0;
    if (Cxmlnodo party = header.find("ThirdParty"))
        return check_party_identification(party, third_party);
    return broken(third_party.code,
                  translate("El tipo de emisor es TE pero no existen los datos del tercero"));
}

int check_batch_in_euros(const Cxmlnodo& batch)
{
    if (same_in_any_case(batch.text("InvoiceCurrencyCode"), "EUR"))
        return 0;
    // The first of each pair is the node to look up and the second the name shown in the message.
    // The first total without its equivalent ends the check.
    for (auto [total, name] : {std::pair{"TotalInvoicesAmount", "TotalFacturas"},
                               {"TotalOutstandingAmount", "TotalAPagar"},
                               {"TotalExecutableAmount", "TotalAEjecutar"}})
        if (!batch.find(total).find("EquivalentInEuros"))
            return broken(53, translate_printf("La moneda de facturación no es EURO y no se ha indicado "
                                               "la equivalencia en euros para %s",
                                               name));
    return 0;
}

// Factoring data is optional, but once present the assignee must be identified in every version.
// The payment details are examined only after 3.1, and their faults share the assignee's code, 54.
int check_factoring_and_payment(const Cxmlnodo& header, Rules rules)
{
    Cxmlnodo assignment = header.find("FactoringAssignmentData");
    if (!assignment)
        return 0;
    if (int code = check_party_identification(assignment, assignee))
        return code;
    if (rules == Rules::of_3_1)
        return 0;
    // The format puts the instalments right into the details, without a list around them.
    Cxmlnodo details = assignment.find("PaymentDetails");
    Cxmlnodo list = details.find("Installments");
    return check_instalments(
        list ? list : details, assignee.code,
        {"La forma de pago del Cesionario es 'Transferencia' pero no existe CuentaAbono",
         "La forma de pago del Cesionario es 'Recibo domiciliado' pero no existe CuentaCargo"});
}

// A missing block answers 50, as do missing parties and a missing Invoices block, so only the
// recorded message tells them apart.
int check_file_header(const Cxmlnodo& header, Rules rules)
{
    if (!header)
        return broken(50, translate("No se encuentra el bloque FileHeader"));
    if (int code = check_modality(header))
        return code;
    if (int code = check_third_party(header))
        return code;
    if (int code = check_batch_in_euros(header.find("Batch")))
        return code;
    return check_factoring_and_payment(header, rules);
}

int check_party(const Cxmlnodo& party, Role role, Names names)
{
    // The centres come before the party itself: if a centre has a wrong country and the party also
    // lacks its identification, the answer is 55 and not the party's code.
    int code = check_each(party.find("AdministrativeCentres"), [](const Cxmlnodo& centre) {
        return check_country_code(centre, "AddressInSpain", 55);
    });
    return code != 0 ? code : check_party_identification(party, role, names);
}

int check_parties(const Cxmlnodo& parties, Rules rules)
{
    if (!parties)
        return broken(50, translate("No se encuentra el bloque Parties"));
    Cxmlnodo selling = parties.find("SellerParty");
    if (!selling)
        return broken(50, translate("No se encuentra el nodo Emisor"));
    // Both parties are located before either is examined, so a missing buyer is reported ahead of
    // any fault in the seller's data.
    Cxmlnodo buying = parties.find("BuyerParty");
    if (!buying)
        return broken(50, translate("No se encuentra el nodo Receptor"));
    int code = check_party(selling, seller, rules == Rules::current ? Names::required : Names::optional);
    return code != 0 ? code : check_party(buying, buyer, Names::optional);
}

// "OR" and "CR" are the original and the copy of an invoice that corrects another.
int check_invoice_class(const Cxmlnodo& header)
{
    // Every other class passes here without a look at the Corrective node.
    std::string kind = header.text("InvoiceClass");
    if (!same_in_any_case(kind, "OR") && !same_in_any_case(kind, "CR"))
        return 0;
    Cxmlnodo corrective = header.find("Corrective");
    if (!corrective)
        return broken(59,
                      translate("Para las clases de factura OR y CR es obligatorio el nodo Rectificativa"));
    if (!is_one_of(corrective.text("CorrectionMethod"), "01", "02", "03", "04"))
        return broken(60, translate("Criterio de rectificación desconocido: debe ser 01, 02, 03 ó 04"));
    return 0;
}

int check_invoice(const Cxmlnodo& invoice, Rules rules)
{
    if (rules == Rules::current && invoice.text("InvoiceNumber").empty())
        return broken(58, translate("El número de factura es obligatorio"));
    if (int code = check_invoice_class(invoice.find("InvoiceHeader")))
        return code;
    if (!same_in_any_case(invoice.text("InvoiceIssueData\\TaxCurrencyCode"), "EUR"))
        return broken(62, translate("El nodo MonedaImpuesto debe ser obligatoriamente EUR"));
    // The amounts come last, once the tax currency is known to be EUR.
    return check_invoice_amounts(invoice);
}

} // namespace

// Only two means of payment need an account: "04" the one to be credited and "02" the one to be
// debited. Instalments paid in any other way are skipped. The reasons arrive untranslated and are
// translated here, when one is needed.
int facturae_rules::check_instalments(const Cxmlnodo& instalments, int code, const MissingAccount& reasons)
{
    return check_each(instalments, [&](const Cxmlnodo& instalment) {
        std::string means = instalment.text("PaymentMeans");
        bool is_transfer = means == "04";
        bool is_direct_debit = means == "02";
        if (!is_transfer && !is_direct_debit)
            return 0;
        // An account that is present must still have a Spanish branch address, if it gives one,
        // with the country ESP; that fault carries the same code.
        if (Cxmlnodo account = instalment.find(is_transfer ? "AccountToBeCredited" : "AccountToBeDebited"))
            return check_country_code(account, "BranchInSpainAddress", code);
        return broken(code, translate(is_transfer ? reasons.transfer : reasons.direct_debit));
    });
}

int validate_facturae_content(const Cxml& document)
{
    Cxmlnodo header = document.get_node("FileHeader");
    // Only the exact text "3.1" gets the lighter rules. Any other version, such as "3.2.1" or an
    // empty one, is held to the current ones.
    Rules rules = header.text("SchemaVersion") == "3.1" ? Rules::of_3_1 : Rules::current;
    if (int code = check_file_header(header, rules))
        return code;
    if (int code = check_parties(document.get_node("Parties"), rules))
        return code;
    Cxmlnodo invoices = document.get_node("Invoices");
    if (!invoices)
        return broken(50, translate("No se encuentra el bloque Invoices"));
    return check_each(invoices, [&](const Cxmlnodo& invoice) { return check_invoice(invoice, rules); });
}

} // namespace exchange
