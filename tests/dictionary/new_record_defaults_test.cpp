#include "dictionary/test_company.hpp"

namespace dictionary {

class NewWork : public CompanyTest {
protected:
    NewWork()
        : CompanyTest({"obr", "obrx", "auxobramb", "auxdel"})
    {
    }
};
INSTANTIATE_TEST_SUITE_P(Engines, NewWork, database::all_and_pretended_engines);

TEST_P(NewWork, TakesDefaultCoefficientsThatWereStoredAsWindows1252)
{
    Cvar coefficients;
    coefficients.set_bytes("Dise\xF1o|1,5");
    set_parameter("obr_coestr", "1");
    ASSERT_EQ(company.execute_sql({"update cab set datbin=? where cod='obr_coestr'", coefficients}), 0);
    int id = *company.table("con").create_record({{"tip", 42}, {"cod", "W"}});
    EXPECT_EQ(*company.table("obr").create_record({}, id), id) << error();
    EXPECT_EQ(rows("select coestr from obr"), "Diseño|1,5");
}

} // namespace dictionary
