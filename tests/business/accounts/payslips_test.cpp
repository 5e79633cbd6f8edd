#include "business/accounts/payslips.hpp"

#include "business/bare_concepts.hpp"
#include "business/business_test.hpp"

namespace business {
namespace {

class PayslipsTest : public BusinessTest {
protected:
    PayslipsTest()
        : BusinessTest({"nom", "nomcon", "rno", "empcon"})
    {
    }
};

INSTANTIATE_TEST_SUITE_P(Engines, PayslipsTest, all_engines);

TEST_P(PayslipsTest, StayWhileTheStateOfTheirListForbidsChanges)
{
    int list = add_concept(305, "L");
    int payslip = add_concept(306, "N", {{"rnoide", list}, {"empide", 1}});
    int alone = add_concept(306, "M", {{"empide", 1}});
    add_row("conest", {{"tip", 305}, {"est", 2}, {"cod", "CERRADA"}, {"edi", 1}});
    EXPECT_EQ(check_payslip_state(company, payslip), Verdict::allowed) << error();
    EXPECT_TRUE(company.table("con").write_column(list, "est", 2));
    EXPECT_EQ(check_payslip_state(company, payslip), Verdict::refused);
    EXPECT_TRUE(error().starts_with("N · N:\nLa nómina no se puede eliminar")) << error();
    EXPECT_EQ(check_payslip_state(company, alone), Verdict::allowed) << error();
}

TEST_P(PayslipsTest, GiveRetentionsBack)
{
    add_ids(company, {5});
    int payslip = add_concept(306, "N", {{"empide", 5}, {"cnvide", 6}, {"nivide", 7}});
    add_row("nomcon", {{"nomide", payslip}, {"cnvconide", 8}, {"impconcot", 10.0}, {"impded", 2.5}});
    for (auto [concept_id, total] : {std::pair{8, 100.0}, {9, 100.0}})
        add_row("empcon", {{"empide", 5},
                           {"cnvide", 6},
                           {"nivide", 7},
                           {"cnvconide", concept_id},
                           {"totret", total},
                           {"impret", 50.0},
                           {"pdtret", 50.0}});
    EXPECT_TRUE(revert_payslip_retentions(company, payslip)) << error();
    EXPECT_EQ(rows("select cnvconide,impret,pdtret from empcon order by cnvconide"), "8 37.5 62.5|9 50 50");
}

} // namespace
} // namespace business
