#include "cluster/galera_cluster.hpp"
#include "host/writers.hpp"

#include "core/error_record.hpp"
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
            Writers writers{company,
                            {hosts[0].process.port(), hosts[1].process.port(), hosts[2].process.port()},
                            activate(hosts[0].process),
                            24,
                            10};
            (writers.*write)();
        }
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
