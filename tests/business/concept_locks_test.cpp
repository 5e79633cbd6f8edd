// What adds to or counts on rows that it shares with other changes: with two users, and with a
// database that fails.

#include "business/accounts/budget_accounting.hpp"
#include "business/accounts/journal_entries.hpp"
#include "business/accounts/payslips.hpp"
#include "business/business_test.hpp"
#include "business/stock/material_documents.hpp"
#include "business/works/planned_prices.hpp"
#include "business/works/work_magnitudes.hpp"
#include "database/failing_driver.hpp"
#include "dictionary/store_all.hpp"

#include <barrier>
#include <thread>

namespace business {
namespace {

using dictionary::verdict_after;

struct SharedChange {
    const char* name;
    std::function<Verdict(CompanyDatabase&, int user)> run; // users 0 and 1
    database::Statement result;
    const char* after_both;
};

class ConceptLocksTest : public BusinessTest {
protected:
    ConceptLocksTest()
        : BusinessTest({"asi",       "cua",       "cug",       "apu",       "apudiv",    "apa",    "apadiv",
                        "sal",       "regiva",    "regirp",    "pertab",    "dcfpro",    "nomasi", "repfin",
                        "antpgcapu", "consii",    "conbatuz",  "pas",       "pasapu",    "pca",    "pex",
                        "nom",       "nomcon",    "empcon",    "pro",       "alm",       "mov",    "proalm",
                        "proalmser", "hpc",       "hpcpro",    "hpcproser", "obr",       "obrx",   "auxdel",
                        "obrparpar", "obrparpre", "auxobramb", "obramb",    "obrusu",    "obrdiv", "divmon",
                        "obrparmre", "dnc",       "dncpro",    "dcppro",    "auxpronat", "emp"})
    {
        add_row("auxobramb", {{"cod", "C"}, {"ambcla", cost_scope_class}}, scope);
    }

    std::vector<SharedChange> prepare_changes()
    {
        return {journal_entry(), budget_lines(), payslip(), material_line(), planned_prices(), new_price()};
    }

private:
    int add(int type, ColumnValues own = {})
    {
        return add_concept(type, std::to_string(++concepts_), std::move(own));
    }

    SharedChange journal_entry()
    {
        int account = add(17), entry = add(20);
        add_row("apu", {{"asiide", entry}, {"cueide", account}, {"deb", 10}});
        add_row("sal", {{"cueide", account}, {"eje", 2024}, {"deb13", 15}});
        return {"an entry leaves the balances once",
                [=](auto& database, int) {
                    return delete_journal_entry_lines(database, entry, Balances::update);
                },
                {"select deb13 from sal where cueide=?", account},
                "5"};
    }

    SharedChange budget_lines()
    {
        int account = add(75), entry = add(76);
        auto line = [&](double debit) {
            return add_row("pasapu",
                           {{"paside", entry}, {"pcaide", account}, {"fec", 20240310}, {"deb", debit}});
        };
        const std::array lines{line(60), line(60), line(-40)};
        return {"a budget account can do without one of two lines",
                [=](auto& database, int user) { return delete_budget_entry_line(database, lines[user]); },
                {"select sum(deb) from pasapu where pcaide=?", account},
                "20"};
    }

    SharedChange payslip()
    {
        int employee = add(43), id = add(306, {{"empide", employee}, {"cnvide", 6}, {"nivide", 7}});
        add_row("nomcon", {{"nomide", id}, {"cnvconide", 8}, {"impded", 10}});
        add_row("empcon", {{"empide", employee},
                           {"cnvide", 6},
                           {"nivide", 7},
                           {"cnvconide", 8},
                           {"totret", 100},
                           {"impret", 50}});
        auto remove = [=](CompanyDatabase& database, int) {
            return verdict_after(store_all(database, [&] {
                return !revert_payslip_retentions(database, id) ? core::Status::failed
                                                                : database.table("nom").delete_record(id);
            }));
        };
        return {"a payslip gives back once",
                remove,
                {"select impret from empcon where empide=?", employee},
                "40"};
    }

    SharedChange material_line()
    {
        int product = add(3, {{"tipcns", 1}}), warehouse = add(2), report = add(49, {{"almide", warehouse}});
        int line = add_row("hpcpro", {{"hpcide", report}, {"proide", product}, {"can", 2}});
        add_row("hpcproser",
                {{std::string{company.table("hpcproser").record().key1}, line}, {"ser", "A"}, {"can", 2}});
        add_row("proalmser", {{"proide", product}, {"almide", warehouse}, {"ser", "A"}, {"can", 1}});
        return {"a batch comes back once",
                [=](auto& database, int) { return delete_material_line(database, 49, report, line); },
                {"select can from proalmser where proide=?", product},
                "3"};
    }

    SharedChange planned_prices()
    {
        int work = add(42), budget = add(36, {{"obride", work}});
        int item = add_row("obrparpar", {{"obride", work}, {"tip", 1}});
        add_row("obramb", {{"obride", work}, {"ambide", scope}});
        add_row("obrparpre", {{"obride", work}, {"paride", item}, {"amb", scope}, {"fas", 0}});
        auto order = [&](double price) {
            int line =
                add_row("dncpro", {{"dncide", budget}, {"proide", add(3)}, {"paride", item}, {"canren", 1}});
            return std::vector{add_row(
                "dcppro", {{"docide", budget}, {"dncproide", line}, {"paride", item}, {"pre", price}})};
        };
        const std::array orders{order(3), order(4)};
        return {"an item costs what both have ordered",
                [=](auto& database, int user) {
                    return verdict_after(
                        copy_document_prices_to_planning(database, work, budget, orders[user]));
                },
                {"select pre from obrparpre where paride=?", item},
                "7"};
    }

    SharedChange new_price()
    {
        int id = add(42, {{"ambact", scope}, {"fasact", 1}});
        add_row("obrparpar", {{"obride", id}, {"tip", 1}});
        auto create = [=](CompanyDatabase& database, int) {
            Work work{database};
            return work.load_work(id) && item_magnitude(work, 0, 13) ? Verdict::allowed : Verdict::failed;
        };
        return {"an item gets one price", create, {"select count(*) from obrparpre where obride=?", id}, "1"};
    }

    static constexpr int scope = 30;
    int concepts_ = 0;
};
INSTANTIATE_TEST_SUITE_P(Engines, ConceptLocksTest, all_engines, testing::PrintToStringParamName());

TEST_P(ConceptLocksTest, TwoUsersAtOnceLeaveWhatTheyWouldInTurn)
{
    std::vector<SharedChange> changes;
    for (int round = 0; round < 3; ++round)
        for (SharedChange& change : prepare_changes())
            changes.push_back(std::move(change));
    std::barrier both_ready{2};
    auto work = [&](int user) {
        CompanyDatabase database;
        EXPECT_TRUE(database.open_company_database(connection_text)) << error();
        for (const SharedChange& change : changes) {
            both_ready.arrive_and_wait();
            EXPECT_NE(change.run(database, user), Verdict::failed) << change.name << ": " << error();
        }
    };
    {
        std::jthread one{work, 0}, another{work, 1};
    }
    for (const SharedChange& change : changes)
        EXPECT_EQ(rows(change.result), change.after_both) << change.name;
}

TEST_P(ConceptLocksTest, AnyCallThatFailsIsAnErrorAndStoresNothing)
{
    const std::vector<SharedChange> changes = prepare_changes();
    company.close();
    FailingDriver::insert(connection_text);
    ASSERT_TRUE(company.open_company_database(connection_text)) << error();
    for (const SharedChange& change : changes) {
        const std::string before = rows(change.result);
        for (int call = 1;; ++call) {
            FailingDriver::fail_at(call);
            Verdict verdict = change.run(company, 0);
            bool has_failed = FailingDriver::has_failed();
            FailingDriver::fail_at(-1);
            ASSERT_EQ(verdict, has_failed ? Verdict::failed : Verdict::allowed)
                << change.name << ", call " << call << ": " << error();
            if (!has_failed)
                break;
            ASSERT_EQ(rows(change.result), before) << change.name << ", call " << call;
        }
    }
}

} // namespace
} // namespace business
