#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_delegation.hpp"
#include "dictionary/concepts/concept_lookup.hpp"
#include "dictionary/line_accounts.hpp"
#include "dictionary/prices.hpp"
#include "dictionary/taxes.hpp"
#include "dictionary/test_company.hpp"

namespace dictionary {

class ConceptUtilities : public CompanyTest {
protected:
    ConceptUtilities()
    {
        // Without their indexes, which would take most of the time.
        for (auto table : {"cli", "prv", "cua", "caa", "cen", "alm", "pro", "auxpronat", "iva", "obr",
                           "obrctr", "auxdel", "divmon", "divcam"})
            EXPECT_EQ(
                database::create_table(company, company.table(table).record(), database::WithIndexes::no), 0)
                << error();
    }

    // A concept with its row in the table of its type, without the defaults of new ones.
    int add(int type, std::string_view code, const ColumnValues& own = {}, int of_company = 0)
    {
        int id = *company.table("con").create_record({{"emp", of_company}, {"tip", type}, {"cod", code}});
        std::string_view table = table_of_concept_type(company, type).name();
        EXPECT_EQ(company.execute_sql({core::text_printf("insert into %s (ide) values (?)", table), id}), 0);
        EXPECT_TRUE(company.table(table).write_columns(id, own)) << error();
        return id;
    }

    database::LookupCache cache{company};
};

INSTANTIATE_TEST_SUITE_P(Engines, ConceptUtilities, database::all_and_pretended_engines);

TEST_P(ConceptUtilities, ReadWhatTheRowsOfAConceptHold)
{
    int customer = add(4, "C'1", {{"ivaide", 1}});
    EXPECT_TRUE(company.table("con").write_column(customer, "res", "Ana"));
    EXPECT_EQ(concept_code_and_description(company, customer), "C'1 · Ana");
    EXPECT_EQ(concept_type(company, customer), 4);
    EXPECT_EQ(concept_subtype_column(company, customer, "ivaide").to_int(), 1);
    EXPECT_TRUE(concept_subtype_column(company, customer, "cuevir").is_empty()) << "a column of others";
    std::string code, description;
    EXPECT_TRUE(read_code_and_description(company, "con", 99, code, description));
    EXPECT_EQ(code + description, "?¿99?");
}

TEST_P(ConceptUtilities, FindTheAccountOfALine)
{
    int of_nature = add(17, "70000001");
    int of_customer = add(17, "43000001");
    int usual = add(17, "70000000");
    int customer = add(4, "C", {{"cuereside", of_customer}});
    int nature = *company.table("auxpronat").create_record({{"cod", "N"}, {"cuavencod", "70000001"}});
    set_parameter("cueven", "7");
    EXPECT_EQ(*account_for_line(company, Trade::sales, 5, nature, customer), 5);
    EXPECT_EQ(*account_for_line(company, Trade::sales, 0, nature, customer), of_nature);
    EXPECT_EQ(*account_for_entity(company, Trade::sales, customer), of_customer);
    EXPECT_EQ(*account_for_entity(company, Trade::sales, 0), usual); // "7" filled up with zeros
    set_parameter("ges_procueprv", "1");
    EXPECT_EQ(*account_for_line(company, Trade::purchases, 5, nature, customer), of_customer);
    EXPECT_EQ(company.execute_sql("drop table auxpronat"), 0);
    EXPECT_FALSE(account_for_line(company, Trade::sales, 0, nature, customer));
}

TEST_P(ConceptUtilities, FindTheAnalyticAccountInACostCentreOrItsModel)
{
    int model = add(21, "M");
    int centre = add(21, "C");
    int follower = add(21, "F", {{"cenide", model}, {"cuevir", 1}});
    int in_model = add(19, "M.700", {{"cenide", model}});
    int in_centre = add(19, "C.700", {{"cenide", centre}});
    EXPECT_EQ(*analytic_account_for_cost_centre(company, in_model, centre), in_centre);
    EXPECT_EQ(*analytic_account_for_cost_centre(company, in_centre, follower), in_model);
    EXPECT_EQ(*analytic_account_in_centre(company, centre, "X.700"), in_centre);
    int found_centre = 0;
    EXPECT_EQ(*analytic_account_by_code(company, centre, "M.700", &found_centre), in_model);
    EXPECT_EQ(found_centre, model);

    int warehouse = add(2, "A", {{"caaproide", in_model}, {"caaseride", in_centre}});
    int service = add(3, "S", {{"cla", 2}});
    EXPECT_EQ(*analytic_account_for_line(company, Trade::sales, centre,
                                         {.warehouse = warehouse, .product = service}),
              in_centre);
}

TEST_P(ConceptUtilities, FindTheVatOfADate)
{
    int now = add(23, "IVA21");
    int before = add(23, "IVA18", {{"nueivaide", now}, {"nueivafec", 20120901}});
    int first = add(23, "IVA16", {{"nueivaide", before}, {"nueivafec", 20100701}});
    int work = add(42, "W", {{"ivaide", before}});
    set_parameter("cuevenivacod", "IVA21");
    auto vat = [&](const VatOfLine& line) { return *vat_for_line(company, Trade::sales, line, cache); };
    EXPECT_EQ(vat({.work = work}), before);
    EXPECT_EQ(vat({.work = work, .date = 20240101}), now);
    EXPECT_EQ(vat({.work = work, .date = 20110101}), before);
    EXPECT_EQ(vat({.date = 20240101}), now);
    EXPECT_EQ(vat({.date = 20090101}), first);

    EXPECT_TRUE(company.table("iva").write_columns(now, {{"nueivaide", first}, {"nueivafec", 20130101}}));
    cache.clear();
    EXPECT_NE(*vat_in_force_forward(now, 20240101, cache), 0); // round and round, but not for ever
}

TEST_P(ConceptUtilities, ExchangeCurrencies)
{
    set_parameter("divisa_divbas", "EUR");
    EXPECT_TRUE(company.table("divmon").create_record({{"divbas", "EUR"}, {"cod", "USD"}, {"cam", 0.8}}));
    EXPECT_TRUE(company.table("divmon").create_record({{"divbas", "EUR"}, {"cod", "GBP"}, {"cam", 1.6}}));
    EXPECT_TRUE(company.table("divcam").create_record(
        {{"divbas", "EUR"}, {"cod", "USD"}, {"fec", 20240110}, {"cam", 0.5}}));
    auto rate = [&](int date, const char* from, const char* to) {
        return *exchange_rate_between_currencies(company, date, from, to, cache);
    };
    EXPECT_EQ(rate(0, "USD", ""), 0.8);
    EXPECT_EQ(rate(0, "GBP", "USD"), 2.0);
    EXPECT_EQ(rate(20240109, "USD", ""), 0.8);
    EXPECT_EQ(rate(20240111, "", "USD"), 2.0);
    EXPECT_EQ(rate(0, "XXX", "XXX"), 1.0);
    EXPECT_EQ(rate(0, "XXX", "USD"), 0.0);
    EXPECT_EQ(rate(0, "USD", "XXX"), 0.0);
    EXPECT_EQ(company.execute_sql("drop table divcam"), 0);
    EXPECT_FALSE(exchange_rate_between_currencies(company, 20240111, "", "USD", cache));
}

TEST_P(ConceptUtilities, HandOnDelegationWorkAndNumber)
{
    int delegation = *company.table("auxdel").create_record({{"cod", "SUR"}});
    int work = add(42, "OBR1", {{"delide", delegation}});
    int centre = add(21, "CEN1");
    int document = add(3, "D");
    int heir = add(3, "H");
    auto data_of = [&](int id) { return rows({"select del,obr,doc from con where ide=?", id}); };
    EXPECT_TRUE(update_concept_work_and_delegation(company, document, centre, work));
    EXPECT_EQ(data_of(document), "  ") << "this company has no delegations";

    set_parameter("var_delegaciones", "1");
    set_parameter("var_documento", "1");
    EXPECT_TRUE(update_concept_work_and_delegation(company, document, centre, work)) << error();
    EXPECT_EQ(data_of(document), "SUR CEN1 ");
    EXPECT_TRUE(document_number_rewrite(company, document, heir)) << error();
    EXPECT_EQ(data_of(heir), "SUR CEN1 CEN1.000001");

    set_parameter("var_delegaciones", "2");
    EXPECT_TRUE(document_number_rewrite(company, heir, centre)) << error();
    EXPECT_EQ(data_of(centre), "  CEN1.000001");
}

TEST_P(ConceptUtilities, LetEntitiesDecideOnDiscounts)
{
    set_parameter("fac_vendtopre", "1");
    EXPECT_EQ(*discount_modifies_price(company, add(4, "A")), 1);
    EXPECT_EQ(*discount_modifies_price(company, add(4, "B", {{"moddtopre", 1}})), 0);
    EXPECT_EQ(*discount_modifies_price(company, add(5, "C")), 0);
    EXPECT_EQ(*discount_modifies_price(company, add(5, "D", {{"moddtopre", 2}})), 1);
}

TEST(Amounts, AreRounded)
{
    EXPECT_EQ(round_to_6_decimals(0.000004), 0);
    EXPECT_EQ(round_to_6_decimals(1.23456789), 1.234568);
    EXPECT_EQ(format_amount(CompanyDatabase{}, 1234.5), "1.234,50");
}

} // namespace dictionary
