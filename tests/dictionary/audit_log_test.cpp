/*
 * Checks the two trails a company keeps: log tells of operations and how they ended, concam of
 * changed columns with the values before and after. The tests work through the logger or the
 * column functions, then compare the stored rows as one text, with blanks between columns and bars
 * between rows.
 */
#include "dictionary/audit_log.hpp"

#include "dictionary/change_log.hpp"
#include "test_company.hpp"

namespace dictionary {

class AuditLog : public CompanyTest {
protected:
    AuditLog()
        : CompanyTest({"concam", "dvf", "per"})
    {
    }
};
INSTANTIATE_TEST_SUITE_P(Engines, AuditLog, database::all_and_pretended_engines);

TEST_P(AuditLog, TellsHowAnOperationEnded)
{
    int id = *company.table("con").create_record({{"tip", 4}, {"cod", "C1"}, {"res", "O'Hara"}});
    {
        // This logger is destroyed without complete(), so its row goes from state 0 to 2 and takes
        // the last error message as the reason. The one after it completes and ends with 1.
        AuditLogger refused{company, AuditLogger::Tracking::on};
        database::TransactionScope scope{company};
        ASSERT_TRUE(refused.log_table_operation("con", AuditOperation::deletion, id)) << error();
        EXPECT_EQ(rows("select est from log"), "0");
        core::error_text("No se puede borrar");
    }
    {
        AuditLogger done{company, AuditLogger::Tracking::on};
        EXPECT_TRUE(done.log_table_operation("con", AuditOperation::withdrawal, id));
        EXPECT_TRUE(done.complete()) << error();
    }
    // A single entry needs no completing: it is stored with state 1 at once, and its comment goes
    // to tex.
    EXPECT_TRUE(AuditLogger{company}.log({.operation = AuditOperation::upgrade, .comment = "20230502"}));

    EXPECT_EQ(rows("select ope,tab,tip,cod,res,est,err from log order by ide"),
              "2 con 4 C1 O'Hara 2 No se puede borrar|8 con 4 C1 O'Hara 1 |25  0   1 ");
    EXPECT_EQ(company.table("log").column(3, "tex").to_text(), "20230502");
}

TEST_P(AuditLog, KeepsTheHistoryOfChosenColumns)
{
    // The number in the parameter name is the concept type. The list ignores case and blanks but
    // compares whole names, so "to" does not match "tot". A star covers the columns of that type
    // and of no other.
    set_parameter("logcam11", "tot, FEC");
    EXPECT_TRUE(is_column_change_logged(company, 11, "fec"));
    EXPECT_FALSE(is_column_change_logged(company, 11, "to"));
    set_parameter("logcam11", "*");
    EXPECT_TRUE(is_column_change_logged(company, 11, "to"));
    EXPECT_FALSE(is_column_change_logged(company, 12, "tot"));

    EXPECT_TRUE(company.table("dvf").create_record({{"pagtex", "a 'b'"}}, 1));
    // The old value is not passed but read from the stored row, so the call belongs before the
    // change is written. Quotes in it turn into accents, and the 200 letters of the new value are
    // cut to 128.
    ASSERT_TRUE(log_column_change(company, 11, 1, "pagtex", std::string(200, 'n'))) << error();
    EXPECT_EQ(rows("select conide,tip,cam,valant,valnue from concam"),
              "1 11 pagtex a ´b´ " + std::string(128, 'n'));

    // For a secret column the log tells that it changed, but shows neither value.
    const int person = *company.table("con").create_record({{"tip", 84}, {"cod", "P"}});
    EXPECT_TRUE(company.table("per").create_record({{"etalpas", "old secret"}}, person));
    ASSERT_TRUE(log_column_change(company, 84, person, "etalpas", "new secret")) << error();
    EXPECT_EQ(rows({"select cam,valant,valnue from concam where conide=?", person}), "etalpas *** ***");
}

} // namespace dictionary
