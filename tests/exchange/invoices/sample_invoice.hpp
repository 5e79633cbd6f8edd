#pragma once

namespace exchange {

// An invoice that keeps every rule of the format. Its amounts also stand in euros, so it keeps them
// in another currency too.
inline constexpr char sample_invoice[] =
    R"(<fe:Facturae xmlns:fe="http://www.facturae.es/Facturae/2009/v3.2/Facturae">
<FileHeader><SchemaVersion>3.2</SchemaVersion><Modality>I</Modality><InvoiceIssuerType>EM</InvoiceIssuerType>
  <Batch><InvoicesCount>1</InvoicesCount><InvoiceCurrencyCode>EUR</InvoiceCurrencyCode></Batch>
  <FactoringAssignmentData><Assignee><PersonTypeCode>J</PersonTypeCode><LegalEntity/></Assignee>
    <PaymentDetails><Installment><PaymentMeans>04</PaymentMeans><AccountToBeCredited/></Installment></PaymentDetails>
  </FactoringAssignmentData>
</FileHeader>
<Parties>
  <SellerParty><PersonTypeCode>J</PersonTypeCode>
    <LegalEntity><CorporateName>Norte</CorporateName><AddressInSpain><CountryCode>ESP</CountryCode></AddressInSpain></LegalEntity>
  </SellerParty>
  <BuyerParty><PersonTypeCode>F</PersonTypeCode>
    <AdministrativeCentres><AdministrativeCentre><AddressInSpain><CountryCode>esp</CountryCode></AddressInSpain></AdministrativeCentre></AdministrativeCentres>
    <Individual/>
  </BuyerParty>
</Parties>
<Invoices><!-- one --><Invoice>
  <InvoiceHeader><InvoiceNumber>7</InvoiceNumber><InvoiceClass>OO</InvoiceClass></InvoiceHeader>
  <InvoiceIssueData><InvoiceCurrencyCode>EUR</InvoiceCurrencyCode><TaxCurrencyCode>EUR</TaxCurrencyCode></InvoiceIssueData>
  <TaxesOutputs><Tax><TaxTypeCode>01</TaxTypeCode><TaxAmount><EquivalentInEuros>20.16</EquivalentInEuros></TaxAmount></Tax></TaxesOutputs>
  <TaxesWithheld><Tax><TaxAmount><EquivalentInEuros>5.00</EquivalentInEuros></TaxAmount></Tax></TaxesWithheld>
  <InvoiceTotals><TotalGrossAmount>97.50</TotalGrossAmount><TotalGeneralDiscounts>2.00</TotalGeneralDiscounts>
    <TotalGeneralSurcharges>0.50</TotalGeneralSurcharges><TotalGrossAmountBeforeTaxes>96.00</TotalGrossAmountBeforeTaxes>
    <TotalTaxOutputs>20.16</TotalTaxOutputs><TotalTaxesWithheld>5.00</TotalTaxesWithheld><InvoiceTotal>111.16</InvoiceTotal>
  </InvoiceTotals>
  <Items>
    <InvoiceLine><ItemDescription>Arena</ItemDescription><Quantity>4</Quantity><UnitPriceWithoutTax>25</UnitPriceWithoutTax>
      <TotalCost>100.00</TotalCost>
      <DiscountsAndRebates>
        <Discount><DiscountReason>Obra</DiscountReason><DiscountRate>7</DiscountRate><DiscountAmount>7.00</DiscountAmount></Discount>
        <Discount><DiscountAmount>1.00</DiscountAmount></Discount>
      </DiscountsAndRebates>
      <Charges><Charge><ChargeReason>Porte</ChargeReason><ChargeRate>3</ChargeRate><ChargeAmount>3.00</ChargeAmount></Charge></Charges>
      <GrossAmount>95.00</GrossAmount>
      <TaxesWithheld><Tax><TaxableBase><EquivalentInEuros>95.00</EquivalentInEuros></TaxableBase></Tax></TaxesWithheld>
      <TaxesOutputs><Tax><TaxTypeCode>03</TaxTypeCode></Tax></TaxesOutputs>
    </InvoiceLine>
    <!-- two -->
    <InvoiceLine><ItemDescription>Cal</ItemDescription><Quantity>2</Quantity><UnitPriceWithoutTax>1.2475</UnitPriceWithoutTax>
      <TotalCost>2.50</TotalCost><GrossAmount>2.50</GrossAmount>
    </InvoiceLine>
  </Items>
  <PaymentDetails><Installment><PaymentMeans>02</PaymentMeans>
    <AccountToBeDebited><BranchInSpainAddress><CountryCode>ESP</CountryCode></BranchInSpainAddress></AccountToBeDebited>
  </Installment></PaymentDetails>
</Invoice></Invoices>
</fe:Facturae>)";

} // namespace exchange
