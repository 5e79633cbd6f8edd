#include "business/master_data/bank_accounts.hpp"

#include "business/bare_concepts.hpp"
#include "business/business_test.hpp"
#include "database/failing_driver.hpp"

namespace business {
namespace {

class BankAccountsTest : public BusinessTest {
protected:
    BankAccountsTest()
        : BusinessTest({"auxban", "auxcueban", "auxpai", "auxefc", "auxefp", "mnd"})
    {
    }

    std::string split(int type, std::string_view text)
    {
        AccountParts parts;
        if (split_account(company, type, text, parts) != Verdict::allowed)
            return error();
        return parts.international + "|" + parts.bank + "|" + parts.branch + "|" + parts.control + "|" +
               parts.account;
    }
};

TEST_P(BankAccountsTest, SplitsByTheFormatOfItsType)
{
    EXPECT_EQ(split(0, "es91 2100-0418 45 0200051332"), "ES91|2100|0418|45|0200051332");
    EXPECT_EQ(split(0, "2100 0418 45 0200051332"),
              "El número de caracteres de la cuenta (20) es distinto del número de caracteres del formato "
              "(24).");
    int type = add_row("auxcueban", {{"cod", "FR"}, {"masfor", "IIII bbbb CCCC #"}});
    EXPECT_EQ(split(type, "FR76 3000 1234 X"), "FR76X|3000|||1234");

    set_parameter("usaccc", "1", dictionary::ParameterCache::whole_database);
    EXPECT_EQ(split(0, "1234-5678-90-1234567890"), "|1234|5678|90|1234567890");
    EXPECT_EQ(split(type, "FR76 3000 1234 X"), "FR76X|FR76X3000|||1234");

    // A format that cannot be read says nothing about the text.
    AccountParts parts;
    EXPECT_EQ(split_account(company, type, "FR76", parts), Verdict::refused);
    company.close();
    FailingDriver::insert(connection_text);
    ASSERT_TRUE(company.open_company_database(connection_text)) << error();
    FailingDriver::fail_at(1);
    EXPECT_EQ(split_account(company, type, "FR76", parts), Verdict::failed);
    FailingDriver::fail_at(-1);
}

TEST_P(BankAccountsTest, FindsBankAndBranchOfTheCountry)
{
    int spain = add_row("auxpai", {{"cod", "1"}, {"codiso", "ES"}});
    int france = add_row("auxpai", {{"cod", "2"}, {"codiso", "FR"}});
    add_row("auxban", {{"cod", "2100"}, {"paiide", france}});
    int anywhere = add_row("auxban", {{"cod", "2100"}});
    add_row("auxban", {{"cod", "21000418"}});
    int branch = add_row("auxban", {{"cod", "21000418"}, {"paiide", spain}});

    AccountBank found;
    ASSERT_TRUE(find_bank_ids(company, 0, "ES91 2100 0418 45 0200051332", found)) << error();
    EXPECT_EQ(found.bank, anywhere);
    EXPECT_EQ(found.branch, branch);
    EXPECT_EQ(found.control + found.account, "450200051332");

    int type = add_row("auxcueban", {{"cod", "ES"}, {"masfor", "BBBB CC"}, {"paiide", spain}});
    EXPECT_TRUE(find_bank_ids(company, 0, "ES91", found));
    EXPECT_EQ(found.bank, 0);
    EXPECT_FALSE(find_bank_ids(company, type, "ES91", found));
}

TEST_P(BankAccountsTest, MandateMustFitCustomerAndAccount)
{
    add_ids(company, {7});
    int mandate = add_row("mnd", {{"entide", 7}, {"ban", "ES91 2100"}, {"fecrec", 20240101}});
    EXPECT_EQ(check_sepa_mandate(company, mandate, 7, "ES912100"), Verdict::refused);
    EXPECT_EQ(error(), "El mandato no tiene fecha de firma");
    ASSERT_TRUE(company.table("mnd").write_column(mandate, "fecfir", 20240101));
    EXPECT_EQ(check_sepa_mandate(company, mandate, 7, "ES912100"), Verdict::allowed);
    EXPECT_EQ(check_sepa_mandate(company, mandate, 8, "ES912100"), Verdict::refused);
    EXPECT_EQ(check_sepa_mandate(company, mandate, 7, "ES912101"), Verdict::refused);
    EXPECT_EQ(error(), "No coincide la domiciliación bancaria con la del mandato");
}

INSTANTIATE_TEST_SUITE_P(Engines, BankAccountsTest, all_engines, testing::PrintToStringParamName());

} // namespace
} // namespace business
