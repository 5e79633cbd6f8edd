#include "dictionary/company_database.hpp"
#include "dictionary/database_version.hpp"
#include "temporary_folder.hpp"
#include "upgrade/upgrade.hpp"

#include <gtest/gtest.h>

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <thread>

namespace upgrade {
namespace {

std::string stored_version(const std::string& connection)
{
    CompanyDatabase database;
    database.connect_database(connection);
    return database.query_text("select ver from ver");
}

// A database of the first version is opened, the power fails while it is brought up to date, and it is
// opened again.
TEST(WholeUpgrade, GoesOnAfterAPowerFailure)
{
    TemporaryFolder folder;
    const std::string connection = "Driver=SQLite3 ODBC Driver;Database=" + folder / "company.db";
    {
        CompanyDatabase company;
        ASSERT_EQ(company.connect_database(connection, CompanyDatabase::Missing::create), 0);
        ASSERT_EQ(company.create_company_database(), 0);
        // Folders were type 0 then, and mail type 1.
        for (std::string_view statement :
             {"update con set tip = 0 where ide = 1", "insert into con (ide, tip, cod) values (2, 1, 'mail')",
              "drop table faceb2bwslog", "drop index con_tipcod", "alter table pro drop column dimvol",
              "update ver set ver = '20000000'"})
            company.execute_sql(statement);
    }
    dictionary::set_database_upgrade(upgrade_database);

    pid_t interrupted = fork();
    if (interrupted == 0) {
        CompanyDatabase company;
        company.open_company_database(connection);
        _exit(0);
    }
    while (stored_version(connection) < "2005")
        std::this_thread::sleep_for(std::chrono::milliseconds{10});
    kill(interrupted, SIGKILL);
    int status = 0;
    waitpid(interrupted, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status));

    CompanyDatabase company;
    ASSERT_EQ(company.open_company_database(connection), 0) << core::last_error().message;
    EXPECT_EQ(company.query_text("select ver from ver"), dictionary::program_db_version);
    EXPECT_EQ(company.query_int("select tip from con where ide = 1"), 1);
    EXPECT_EQ(company.query_int("select tip from con where cod = 'mail'"), 37);
    for (std::string_view query : {"select count(*) from faceb2bwslog", "select max(dimvol) from pro"}) {
        core::Cvar value;
        EXPECT_EQ(company.query_scalar(query, value), 0) << core::last_error().message;
    }
    EXPECT_EQ(company.query_int("select count(*) from log where ope = 25"), 1);
    dictionary::set_database_upgrade({});
}

} // namespace
} // namespace upgrade
