#include "core/text/collation.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"
#include "exchange/invoices/facturae_rules.hpp"

#include <algorithm>
#include <cmath>
#include <initializer_list>

namespace exchange::facturae_rules {

using namespace core;

namespace {

// What the rules for a part of an invoice must know of the whole.
struct Invoice {
    std::string number;
    bool is_in_euros;
    std::size_t line_count;
    bool has_special_base;
};

double amount(const Cxmlnodo& owner, std::string_view name)
{
    return text_to_double_plain(owner.text(name));
}

double to_cents(double value)
{
    return round_to_decimals(2, value);
}

std::string cents_text(double value)
{
    return double_to_text(value, 2);
}

bool is_same_amount(double stated, double expected)
{
    return std::abs(to_cents(stated) - to_cents(expected)) <= 0.00001;
}

// Rounding may have cost a cent in every line.
bool within_tolerance(double stated, double expected, std::size_t line_count)
{
    double margin = static_cast<double>(line_count) * 0.01;
    return to_cents(to_cents(expected) - margin) <= to_cents(stated) &&
           to_cents(stated) <= to_cents(to_cents(expected) + margin);
}

// The format's own name is the first.
Cxmlnodo output_taxes(const Cxmlnodo& owner)
{
    Cxmlnodo taxes = owner.find("TaxesOutputs");
    return taxes ? taxes : owner.find("TaxesOutput");
}

bool has_special_base(const Cxmlnodo& owner)
{
    return static_cast<bool>(output_taxes(owner).find("SpecialTaxableBase"));
}

// An amount of a tax, and how messages call it.
struct TaxPart {
    std::string_view element;
    std::string_view name;
};
constexpr TaxPart special_base{"SpecialTaxableBase", "la base imponible especial"};
constexpr TaxPart special_amount{"SpecialTaxAmount", "la cuota especial"};
constexpr TaxPart taxable_base{"TaxableBase", "la base imponible"};
constexpr TaxPart tax_amount{"TaxAmount", "la cuota"};
constexpr TaxPart surcharge_amount{"EquivalenceSurchargeAmount", "la cuota del recargo de equivalencia"};

int check_in_euros(const Invoice& invoice, const Cxmlnodo& tax, std::initializer_list<TaxPart> parts,
                   std::string_view kind, int code)
{
    if (invoice.is_in_euros)
        return 0;
    for (const TaxPart& part : parts)
        if (Cxmlnodo stated = tax.find(part.element); stated && !stated.find("EquivalentInEuros"))
            return broken(code,
                          "La moneda de la factura no es EURO y no se ha indicado la equivalencia en euros "
                          "para %s de %s",
                          part.name, kind);
    return 0;
}

int check_withheld_taxes(const Invoice& invoice, const Cxmlnodo& owner, int code)
{
    return check_each(owner.find("TaxesWithheld"), [&](const Cxmlnodo& tax) {
        return check_in_euros(invoice, tax, {taxable_base, tax_amount}, "ImpuestosRetenidos", code);
    });
}

// The place is what a message says between the type of the tax and the number of the invoice.
int check_output_tax(const Invoice& invoice, const Cxmlnodo& tax, std::string_view place, int code)
{
    if (invoice.has_special_base && !tax.find(special_base.element))
        return broken(
            code,
            "La base imponible especial de ImpuestosRepercutidos es obligatoria en todas las líneas "
            "en la factura número %s al haberse encontrado al menos una",
            invoice.number);
    if (tax.find("EquivalenceSurcharge") && !tax.find(surcharge_amount.element))
        return broken(
            code,
            "La cuota del recargo de equivalencia de ImpuestosRepercutidos del tipo de impuesto %s%s "
            "de la factura número %s es obligatoria, ya que existe un recargo de equivalencia",
            tax.text("TaxTypeCode"), place, invoice.number);
    return 0;
}

int check_tax_of_line(const Invoice& invoice, const Cxmlnodo& line, const Cxmlnodo& tax)
{
    std::string place = text_printf(" del detalle '%s'", line.text("ItemDescription"));
    if (int code = check_output_tax(invoice, tax, place, 67))
        return code;
    return check_in_euros(invoice, tax, {special_base, taxable_base, tax_amount}, "ImpuestosRepercutidos",
                          68);
}

int check_tax_of_invoice(const Invoice& invoice, const Cxmlnodo& tax)
{
    if (tax.find(special_base.element) && !tax.find(special_amount.element))
        return broken(
            71,
            "La cuota especial de ImpuestosRepercutidos del tipo de impuesto %s de la factura número "
            "%s es obligatoria, ya que existe una base imponible especial",
            tax.text("TaxTypeCode"), invoice.number);
    if (int code = check_output_tax(invoice, tax, "", 71))
        return code;
    return check_in_euros(invoice, tax,
                          {special_base, special_amount, taxable_base, tax_amount, surcharge_amount},
                          "ImpuestosRepercutidos", 71);
}

// What lies between the cost of a line and its gross amount.
struct Adjustment {
    std::string_view list, reason, rate, amount;
    int sign;
    core::PrintfFormat<std::string, std::string, std::string, std::string> wrong_amount;
};
constexpr Adjustment adjustments[] = {
    {"DiscountsAndRebates", "DiscountReason", "DiscountRate", "DiscountAmount", -1,
     "El importe del descuento %s del detalle %s de la factura número %s no coincide con el porcentaje de "
     "descuento aplicado sobre el coste total, debería ser : %s"},
    {"Charges", "ChargeReason", "ChargeRate", "ChargeAmount", 1,
     "El importe del recargo %s del detalle %s de la factura número %s no coincide con el porcentaje del "
     "cargo aplicado sobre el coste total, debería ser : %s"},
};

int check_line_arithmetic(const Invoice& invoice, const Cxmlnodo& line)
{
    std::string description = line.text("ItemDescription");
    double cost = amount(line, "TotalCost");
    double product = amount(line, "Quantity") * amount(line, "UnitPriceWithoutTax");
    if (!is_same_amount(cost, product))
        return broken(63, "%s %s %s %s %s %s", translate("CosteTotal del detalle"), description,
                      translate("de la factura número"), invoice.number,
                      translate("no es igual a Cantidad * PrecioUnitarioSinImpuestos, debería ser :"),
                      cents_text(product));
    double gross = cost;
    for (const Adjustment& kind : adjustments) {
        for (const Cxmlnodo& entry : line.find(kind.list).elements()) {
            double stated = amount(entry, kind.amount);
            double by_rate = amount(entry, kind.rate) * cost / 100;
            if (entry.find(kind.rate) && !is_same_amount(stated, by_rate))
                return broken(64, text_printf(kind.wrong_amount, entry.text(kind.reason), description,
                                              invoice.number, cents_text(by_rate)));
            gross += kind.sign * stated;
        }
    }
    if (!within_tolerance(amount(line, "GrossAmount"), gross, invoice.line_count))
        return broken(65,
                      "El importe bruto del detalle %s de la factura número %s no es igual a CosteTotal - "
                      "Sumatorio de ImporteDescuento + Sumatorio de ImporteCargo, debería ser : %s ",
                      description, invoice.number, cents_text(gross));
    return 0;
}

int check_line(const Invoice& invoice, const Cxmlnodo& line)
{
    if (int code = check_line_arithmetic(invoice, line))
        return code;
    if (int code = check_withheld_taxes(invoice, line, 66))
        return code;
    return check_each(output_taxes(line),
                      [&](const Cxmlnodo& tax) { return check_tax_of_line(invoice, line, tax); });
}

int check_gross_total(const Invoice& invoice, const std::vector<Cxmlnodo>& lines, const Cxmlnodo& totals)
{
    if (!totals)
        return broken(69, "No se encuentra el nodo InvoiceTotals");
    double sum = 0;
    for (const Cxmlnodo& line : lines)
        sum += amount(line, "GrossAmount");
    if (!within_tolerance(amount(totals, "TotalGrossAmount"), sum, invoice.line_count))
        return broken(
            70,
            "TotalImporteBruto de la factura número %s no coincide con el sumatorio de los importes "
            "brutos, el total debería ser : %s",
            invoice.number, cents_text(sum));
    return 0;
}

int check_totals(const Invoice& invoice, const Cxmlnodo& totals)
{
    double before_taxes = amount(totals, "TotalGrossAmountBeforeTaxes");
    double adjusted = amount(totals, "TotalGrossAmount") - amount(totals, "TotalGeneralDiscounts") +
                      amount(totals, "TotalGeneralSurcharges");
    if (!is_same_amount(before_taxes, adjusted))
        return broken(
            71,
            "TotalImporteBrutoAntesImpuestos de la factura número %s no es igual a TotalImporteBruto "
            "- TotalDescuentosGenerales + TotalCargosGenerales, debería ser : %s",
            invoice.number, cents_text(adjusted));
    double withheld = amount(totals, "TotalTaxesWithheld");
    if (before_taxes > 0 && withheld < 0)
        return broken(71, "TotalImpuestosRetenidos de la factura número %s no mayor o igual que cero",
                      invoice.number);
    double with_taxes = before_taxes + amount(totals, "TotalTaxOutputs") - withheld;
    if (!is_same_amount(amount(totals, "InvoiceTotal"), with_taxes))
        return broken(71,
                      "Totalfactura de la factura número %s no es igual a TotalImporteBrutoAntesImpuestos + "
                      "TotalImpuestosRepercutidos - TotalImpuestosRetenidos, debería ser : %s",
                      invoice.number, cents_text(with_taxes));
    return 0;
}

} // namespace

int check_invoice_amounts(const Cxmlnodo& element)
{
    Cxmlnodo items = element.find("Items");
    if (!items)
        return 0;
    std::vector<Cxmlnodo> lines = items.elements();
    Invoice invoice{
        .number = element.text("InvoiceNumber"),
        .is_in_euros = same_in_any_case(element.text("InvoiceIssueData\\InvoiceCurrencyCode"), "EUR"),
        .line_count = lines.size(),
        .has_special_base = has_special_base(element) || std::ranges::any_of(lines, has_special_base)};
    Cxmlnodo totals = element.find("InvoiceTotals");

    if (int code = check_each(items, [&](const Cxmlnodo& line) { return check_line(invoice, line); }))
        return code;
    if (int code = check_gross_total(invoice, lines, totals))
        return code;
    if (int code = check_each(output_taxes(element),
                              [&](const Cxmlnodo& tax) { return check_tax_of_invoice(invoice, tax); }))
        return code;
    if (int code = check_withheld_taxes(invoice, element, 71))
        return code;
    if (int code = check_totals(invoice, totals))
        return code;
    return check_instalments(element.find("PaymentDetails"), 72,
                             {"La forma de pago es 'Transferencia' pero no existe CuentaAbono",
                              "La forma de pago 'Recibo domiciliado' pero no existe CuentaCargo"});
}

} // namespace exchange::facturae_rules
