/*
 * Runs the Writers scenarios against two hosts that serve the same company, once on SQLite and
 * once on MariaDB. Each test gets a new company and new hosts, so its counts start from a known
 * state.
 */
#include "writers.hpp"

#include "ado/connection.hpp"

#include <gtest/gtest.h>

namespace host {
namespace {

using database::EngineType;
using vti::ibundle;

struct WritersThreads : testing::TestWithParam<EngineType> {
    // The order of the members matters: the hosts need the company's folder, and the writers need
    // the hosts' ports and keys. Destruction runs backwards, so the hosts end before the company
    // goes.
    DemoCompany company{GetParam()};
    RunningHost hosts[2]{RunningHost{company.root()}, RunningHost{company.root()}};
    Writers writers{company, {hosts[0].port(), hosts[1].port()}, activate(hosts[0])};
};

TEST_P(WritersThreads, NoSettingIsLost)
{
    writers.write_settings();
}

TEST_P(WritersThreads, AWithdrawnKeyStaysWithdrawn)
{
    for (int round = 0; round < 5; ++round) {
        // Puts the mark back for each race. Client 0 withdraws in its fourth call while client 1
        // tries to write the mark again and the others change settings in the same row; afterwards
        // no row may carry it.
        company.execute("update cab set dat = 'key' where cod = 'sw_wso_par'");
        writers.side_by_side([](ApiClient& client, int number) {
            for (int i = 0; i < 6; ++i)
                if (number == 0 && i == 3)
                    EXPECT_EQ(client.call("DesActivacion").code, 0);
                else if (number == 1)
                    client.call("Newcab", {{"cod", "sw_wso_par"}, {"dat", "key"}});
                else
                    client.call("PutWSOParams", {{"wso_settings", ibundle{{"a", i}}}});
        });
        ASSERT_EQ(writers.count("cab where dat = 'key'"), 0);
    }
}

TEST_P(WritersThreads, ALoginMakesOneUser)
{
    writers.write_users();
}

TEST_P(WritersThreads, AYearIsOpenedOnce)
{
    writers.write_calendars();
    ado::Connection writer; // a year that is complete does not wait for it
    writer.open(company.connection());
    writer.begin();
    // Changes no value, yet the open transaction now holds a write lock, in SQLite on the whole
    // database.
    writer.execute("update ver set ver = ver");
    EXPECT_EQ(ApiClient(hosts[0].port(), writers.keys).call("GetCalendario", {{"ano", 2030}}).code, 0);
}

INSTANTIATE_TEST_SUITE_P(Engines, WritersThreads, testing::Values(EngineType::sqlite, EngineType::mariadb));

} // namespace
} // namespace host
