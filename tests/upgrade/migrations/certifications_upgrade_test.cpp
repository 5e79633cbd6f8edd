/*
 * Tests the conversion of the old certification rows in obrcer into documents: a concept of type
 * 54, its row in cer, its lines in cerpro and the links to the invoices that bill it. The fixture
 * sets up one work, one contract and two customers, and each test adds its own rows. A converted
 * row keeps the id of its document in pasado, which is how the tests tell converted rows from
 * those still waiting.
 */
#include "upgrade/migrations/certifications_upgrade.hpp"

#include "upgrade/upgrade_test.hpp"

namespace upgrade {
namespace {

struct CertificationsTest : UpgradeTest {
    CertificationsTest()
        : UpgradeTest({"obr", "obrctr", "cli", "dvf", "dvfpro", "obrcer", "cer", "cerpro", "cerprodes",
                       "cerrec", "concnt", "auxtra", "condir", "cliobrpag", "entrec"})
    {
        add_concept(42, 7, "W1");
        run_sql("insert into obr (ide) values (7)");
        run_sql("insert into obrctr (ide,obride,cod,ivadif) values (3,7,'C1',1)");
        for (int customer : {8, 9}) {
            add_concept(4, customer, core::text_printf("K%d", customer));
            run_sql({"insert into cli (ide) values (?)", customer});
        }
    }

    // Creates the concept under a fixed id, because the SQL of the tests refers to these ids
    // directly. It returns nothing, as the ASSERT macros demand of the function they stand in.
    void add_concept(int type, int id, std::string_view code)
    {
        ASSERT_EQ(*company.table("con").create_record(
                      {{"emp", 0}, {"tip", type}, {"cod", code}, {"res", code}}, id),
                  id)
            << error();
    }

    Upgrade upgrade{company, "20060917"};
};

TEST_P(CertificationsTest, EachPhaseCertifiesWhatItAdds)
{
    // Amounts in obrcer add up from phase to phase. For the contract, cerobr is 100, 250 and 300,
    // so the phases themselves are worth 100, 150 and 50; prorea is 80, 200 and 230, which gives
    // 80, 120 and 30. Row 4 has no contract, so its code says SC and its ivadif is 0. Row 6 would
    // again be W1.C1.01.
    run_sql("insert into obrcer (ide,obride,pos,ctride,entide,fas,fec,cerobr,prorea) values"
            " (1,7,1,3,9,1,20060131,100,80),(2,7,2,3,9,2,20060228,250,200),(3,7,3,3,9,3,20060331,300,230),"
            "(4,7,4,0,9,1,20060131,50,0),(5,7,5,0,9,2,20060228,0,0),(6,7,6,3,9,1,20060131,70,0)");
    // Two invoices bill the second phase.
    for (int invoice : {20, 21}) {
        add_concept(11, invoice, core::text_printf("F%d", invoice));
        run_sql({"insert into dvf (ide,ceride) values (?,2)", invoice});
        run_sql({"insert into dvfpro (ide,docide) values (?,?),(?,?)", invoice * 10, invoice,
                 invoice * 10 + 1, invoice});
    }
    convert_certifications(upgrade);
    EXPECT_EQ(
        rows("select c.cod,c.fec,d.entide,d.ivadif,l.tot,l.imporiori,l.imppropar,l.impproori from con c"
             " join cer d on d.ide=c.ide join cerpro l on l.docide=d.ide where c.tip=54 order by c.cod"),
        "W1.C1.01 20060131 9 1 100 100 80 80|W1.C1.02 20060228 9 1 150 250 120 200|"
        "W1.C1.03 20060331 9 1 50 300 30 230|W1.SC.01 20060131 9 0 50 50 0 0")
        << trace;
    // The links run both ways: cerprodes leads from the certification line to the invoice lines,
    // and the query after this one goes back from the invoice lines to the certification. The
    // billed document is also the only one expected with state 99.
    EXPECT_EQ(rows("select c.cod,d.can,d.docdescod,d.lindeside from con c join cerpro l on l.docide=c.ide"
                   " join cerprodes d on d.docproide=l.ide where c.est=99 order by d.ide"),
              "W1.C1.02 1 F20 200|W1.C1.02 1 F21 210");
    EXPECT_EQ(rows("select f.ide,f.docoricod from dvfpro f join cerpro l on l.ide=f.linoriide"
                   " and l.docide=f.docoriide where f.docoritip=54 order by f.ide"),
              "200 W1.C1.02|210 W1.C1.02");
    // Without amounts, and with the code of another.
    EXPECT_EQ(rows("select ide from obrcer where pasado=0 or pasado is null order by ide"), "5|6");
}

// Nothing of a document that failed stays, and its row waits for the next time.
TEST_P(CertificationsTest, AreConvertedAsAWhole)
{
    run_sql("insert into obrcer (ide,obride,entide,fas,fec,cerobr) values (1,7,9,1,20060131,100)");
    // Without this table the conversion of the row fails, and the concept must be gone as well.
    run_sql("drop table dvf");
    convert_certifications(upgrade);
    EXPECT_NE(trace.find("AVISO: obrcer (ide=1)"), trace.npos) << trace;
    EXPECT_EQ(rows("select cod from con where tip=54"), "");

    // With the table back, the same call converts the row that it had to leave before.
    create_table("dvf", database::WithIndexes::no);
    convert_certifications(upgrade);
    EXPECT_EQ(rows("select c.cod from con c join obrcer o on o.pasado=c.ide"), "W1.SC.01") << trace;
}

INSTANTIATE_TEST_SUITE_P(Engines, CertificationsTest, dictionary::all_engines);

} // namespace
} // namespace upgrade
