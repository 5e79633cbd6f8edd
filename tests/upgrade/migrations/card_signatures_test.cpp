/*
 * Tests how the rows of two kinds of list, in rcf and rcx, get the same signature in vcfir as the
 * field in dCam that they belong to. The fixture provides a customer and a supplier, both as
 * concepts and as owners of fields, so that equal fields of different owners can be told apart.
 */
#include "upgrade/migrations/card_signatures.hpp"

#include "upgrade/upgrade_test.hpp"

namespace upgrade {
namespace {

struct CardSignaturesTest : UpgradeTest {
    CardSignaturesTest()
        : UpgradeTest({"dVen", "dCam", "rcf", "rcx"})
    {
        run_sql("insert into con (ide,emp,tip,cod) values (20,0,4,'C'),(21,0,5,'P')");
        run_sql("insert into dVen (ide,cod,tip) values (1,'customer',4),(2,'supplier',5)");
    }

    Upgrade upgrade{company, "20071108"};
};

TEST_P(CardSignaturesTest, RowsOfListsCarryTheSignatureOfTheirField)
{
    // Fields 1 and 2 differ only in their owner. Row 1 of rcf belongs to concept 20 of type 4 and
    // so to field 1, while row 2 belongs to concept 21 of type 5 and so to field 2. Row 4 has type
    // 9, which no field has.
    run_sql(
        "insert into dCam (ide,venide,cod,tip,tam,tab) values (1,1,'works',2,54,''),(2,2,'works',2,54,''),"
        "(3,1,'products',2,7,''),(4,1,'countries',13,0,'auxpai;1'),(5,1,'name',1,54,'')");
    run_sql("insert into rcf (ide,com,des,tip) values (1,20,30,54),(2,21,30,54),(3,20,31,7),(4,20,32,9)");
    run_sql(
        "insert into rcx (ide,com,des,tab) values (1,20,30,'auxpai'),(2,20,30,'auxmun'),(3,21,30,'auxpai')");
    sign_concept_lists(upgrade);
    sign_code_lists(upgrade);
    EXPECT_EQ(
        rows("select r.ide,f.ide from rcf r,dCam f where r.vcfir=f.vcfir and f.vcfir<>'' order by r.ide"),
        "1 1|2 2|3 3")
        << trace;
    EXPECT_EQ(rows("select r.ide,f.ide from rcx r,dCam f where r.vcfir=f.vcfir and f.vcfir<>''"), "1 4");
    // Fields 1 to 4 have a signature each, all different. Field 5 describes no list and gets none.
    EXPECT_EQ(rows("select count(distinct vcfir),min(length(vcfir)) from dCam where vcfir<>''"), "4 6");

    std::string signatures = rows("select vcfir from dCam order by ide");
    // Signing again must keep the signatures, since rows signed earlier are found through them.
    sign_concept_lists(upgrade);
    EXPECT_EQ(rows("select vcfir from dCam order by ide"), signatures);
}

INSTANTIATE_TEST_SUITE_P(Engines, CardSignaturesTest, dictionary::all_engines);

} // namespace
} // namespace upgrade
