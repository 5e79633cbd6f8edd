#include "cluster/galera_cluster.hpp"
#include "host/writers.hpp"

#include "ado/cluster_session.hpp"
#include "ado/connection_text.hpp"
#include "ado/odbc_driver.hpp"
#include "ado/odbc_text.hpp"
#include "core/error_record.hpp"
#include "database/transaction_scope.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/database_version.hpp"

#include <gtest/gtest.h>

#include <atomic>
#include <csignal>
#include <future>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace host {
namespace {

using namespace std::chrono_literals;
using dictionary::CompanyDatabase;

GaleraCluster& cluster()
{
    static GaleraCluster cluster;
    return cluster;
}

std::string database(const std::string& name)
{
    ado::Connection connection;
    connection.open(cluster().connection(0, ""));
    connection.execute("create database if not exists " + name + " character set utf8mb4");
    return name;
}

ado::OdbcDriver node(int number)
{
    return ado::OdbcDriver{
        ado::odbc_texts(ado::ConnectionText{cluster().connection(number, database("company"))})};
}

std::size_t run(ado::OdbcDriver& node, std::string_view sql)
{
    ado::RowBuffer rows;
    node.run(sql, {}, rows);
    return rows.size();
}

TEST(ClusterNode, GoesBackToASavepointAfterAnError)
{
    ado::Connection node;
    node.open(cluster().connection(0, database("company")));
    node.execute("create or replace table part (n integer primary key)");
    node.begin();
    node.execute("insert into part values (1)");
    node.execute("savepoint here");
    node.execute("insert into part values (2)");
    EXPECT_THROW(node.execute("insert into part values (1)"), ado::Error);
    node.execute("rollback to savepoint here");
    node.commit();
    ado::RowBuffer rows;
    node.run("select n from part", {}, rows);
    EXPECT_EQ(rows.size(), 1u);
}

// Whoever has lost the connection to a node in a commit does the same again on another.
TEST(ClusterNode, StoresNoCommitLaterThatAnotherDidNotKnow)
{
    ado::OdbcDriver lost = node(0), other = node(1);
    run(lost, "create or replace table late (n integer primary key)");
    ado::ClusterSession session{lost};
    run(lost, "start transaction");
    session.begin();
    run(lost, "insert into late values (1)");
    session.prepare_commit();
    EXPECT_FALSE(session.last_commit().is_stored(other));
    EXPECT_THROW(run(lost, "commit"), ado::Error);
    EXPECT_EQ(run(lost, "select n from late"), 0u);
}

TEST(ClusterNode, DeletesNoConceptThatAnotherNames)
{
    const std::string name = database("company");
    DemoCompany company{cluster().up_to_date_connection(name)};
    company.execute("insert into con (ide,emp,tip) values (50,0,4)");
    CompanyDatabase one, other;
    ASSERT_EQ(one.connect_database(cluster().connection(0, name)), 0);
    ASSERT_EQ(other.connect_database(cluster().up_to_date_connection(name, 1)), 0);
    ASSERT_EQ(other.row_exists("con", "ide", 50), 1);
    ::database::TransactionScope deletion{one};
    ASSERT_EQ(deletion.begin_transaction(), 0);
    ASSERT_EQ(one.execute_sql("delete from con where ide=50"), 0);
    EXPECT_TRUE(other.table("concnt").create_record({{"conide", 50}})) << core::last_error().message;
    EXPECT_NE(deletion.commit_transaction(), 0);
}

// A host for each node, on one company.
struct Cluster : testing::Test {
    struct Host {
        explicit Host(int node)
        {
            folder.write("vtws-varerozur.ini",
                         "DB.DATA=" + cluster().connection(node, database("company")) + "|1\n");
        }
        TemporaryFolder folder;
        RunningHost process{folder.path};
    };

    void write_all()
    {
        for (auto write : {&Writers::write_settings, &Writers::write_users, &Writers::write_calendars}) {
            DemoCompany company{cluster().up_to_date_connection(database("company"))};
            (writers(company, 24, 10).*write)();
        }
    }

    Writers writers(const DemoCompany& company, int clients, int rounds)
    {
        return {company,
                {hosts[0].process.port(), hosts[1].process.port(), hosts[2].process.port()},
                activate(hosts[0].process),
                clients,
                rounds};
    }

    Host hosts[GaleraCluster::nodes]{Host{0}, Host{1}, Host{2}};
};

TEST_F(Cluster, StoresEveryWriteOnce)
{
    write_all();
}

TEST_F(Cluster, StoresEveryWriteOnceWhileNodesAreLost)
{
    std::atomic<bool> is_over = false;
    auto writing = std::async(std::launch::async, [&] {
        while (!is_over)
            write_all();
    });
    // Here, for a node ends with the thread that started it.
    std::this_thread::sleep_for(5s);
    cluster().end(1);
    std::this_thread::sleep_for(10s);
    cluster().start(1);
    cluster().wait_until_synced(1);
    std::this_thread::sleep_for(5s);
    cluster().signal(2, SIGSTOP);
    std::this_thread::sleep_for(25s);
    cluster().signal(2, SIGCONT);
    std::this_thread::sleep_for(5s); // it does not know yet that the others went on
    cluster().wait_until_synced(2);
    is_over = true;
    writing.get();
}

// One command with a transaction for each login: some of them are undone every time.
TEST_F(Cluster, EndsACommandOfManyTransactions)
{
    DemoCompany company{cluster().up_to_date_connection(database("company"))};
    company.execute("insert into con (ide,emp,tip,cod,res) select 100+seq,0,43,seq,'Eva' from seq_1_to_100");
    company.execute(
        "insert into emp (ide,etallog) select 100+seq,concat(seq,'@example.com') from seq_1_to_100");
    for (int number = 0; number < GaleraCluster::nodes; ++number) { // each answers when it has them
        CompanyDatabase node;
        ASSERT_EQ(node.connect_database(cluster().up_to_date_connection(database("company"), number)), 0);
        ASSERT_EQ(node.query_int("select count(*) from emp"), 100);
    }
    Writers all = writers(company, GaleraCluster::nodes, 1);
    all.all_send("Autocrearusuarios", [](int, int) { return vti::ibundle{}; });
    EXPECT_EQ(all.count("ius"), 100);
}

TEST_F(Cluster, UpgradesADatabaseOnce)
{
    const std::string name = database("older");
    CompanyDatabase company;
    ASSERT_EQ(company.connect_database(cluster().up_to_date_connection(name)), 0);
    for (std::string_view statement :
         {"create table cab (emp integer, cod text, dat text)",
          "create table ver (ver text, upgrades integer)", "insert into ver values ('20230501',0)"})
        ASSERT_EQ(company.execute_sql(statement), 0) << core::last_error().message;
    dictionary::set_database_upgrade([](CompanyDatabase& old, std::string_view) {
        std::this_thread::sleep_for(1s);
        return old.execute_sql({"update ver set ver=?,upgrades=upgrades+1", dictionary::program_db_version});
    });
    std::vector<pid_t> processes;
    for (int node = 0; node < GaleraCluster::nodes; ++node) {
        processes.push_back(fork());
        if (processes.back() == 0)
            _exit(CompanyDatabase{}.open_company_database(cluster().connection(node, name)) ? 0 : 1);
    }
    for (pid_t process : processes) {
        int status = -1;
        waitpid(process, &status, 0);
        EXPECT_EQ(status, 0);
    }
    EXPECT_EQ(company.query_int("select upgrades from ver"), 1);
}

} // namespace
} // namespace host
