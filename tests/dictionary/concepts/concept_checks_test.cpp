#include "dictionary/concepts/concept_checks.hpp"

#include "dictionary/test_company.hpp"

namespace dictionary {

class ClosedDates : public CompanyTest {
protected:
    ClosedDates() { EXPECT_TRUE(colleague.open_company_database(connection_text)) << error(); }

    Verdict check(int type, int date) { return check_open_date(colleague, type, date, ConceptUse::change); }

    CompanyDatabase colleague; // has the company open while somebody else changes its parameters
};
INSTANTIATE_TEST_SUITE_P(Engines, ClosedDates, database::all_and_pretended_engines);

TEST_P(ClosedDates, HoldForAllWhoHaveTheCompanyOpen)
{
    for (std::string_view closing : {"eje_feccierre", "seg_blofecha", "tipblo11"}) {
        EXPECT_EQ(check(11, 20231231), Verdict::allowed) << closing;
        set_parameter(closing, "20231231");
        EXPECT_EQ(check(11, 20231231), Verdict::refused) << closing;
        EXPECT_EQ(check(11, 20240101), Verdict::allowed) << closing;
        EXPECT_EQ(check(12, 20231231), Verdict::allowed) << closing << " is for invoices";
        EXPECT_EQ(company.execute_sql({"delete from cab where cod=?", closing}), 0); // opened again
    }
    EXPECT_EQ(check(11, 20231231), Verdict::allowed);
}

TEST_P(ClosedDates, LetThroughWhomTheCompanySays)
{
    set_parameter("tipblo11", "20231231");
    EXPECT_EQ(check(11, 20231231), Verdict::refused);
    EXPECT_TRUE(error().starts_with("(31/12/2023 <= 31/12/2023)\nEl concepto está bloqueado")) << error();
    set_parameter("tipblv11", "20231231");
    EXPECT_EQ(check(11, 20231231), Verdict::allowed);
    EXPECT_EQ(check(11, 20231230), Verdict::refused);

    const_cast<UserSecurity&>(colleague.user()).roles = {"JEFE"}; // nothing logs another one in
    for (std::string_view roles : {"tipblr11", "seg_blorolfec"}) {
        set_parameter(roles, "ADMIN");
        EXPECT_EQ(check(11, 20231230), Verdict::refused) << roles;
        set_parameter(roles, "ADMIN,JEFE");
        EXPECT_EQ(check(11, 20231230), Verdict::allowed) << roles;
        set_parameter(roles, "");
    }
    set_parameter("tipblo11", "0");
    set_parameter("seg_blofecha", "20231231");
    EXPECT_EQ(check(11, 20231230), Verdict::refused);
    set_parameter("seg_blorol", "JEFE");
    EXPECT_EQ(check(11, 20231230), Verdict::allowed);
}

} // namespace dictionary
