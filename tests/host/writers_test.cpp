#include "api_client.hpp"
#include "demo_company.hpp"

#include "ado/connection.hpp"

#include <gtest/gtest.h>

#include <latch>
#include <thread>

// Eight clients write at once, half of them through a second host on the same database. Nobody is
// refused for meeting another, and what was acknowledged is there, once.

namespace host {
namespace {

using database::EngineType;
using vti::ibundle;
using vti::ivarray;

constexpr int clients = 8, rounds = 10;

struct WritersThreads : testing::TestWithParam<EngineType> {
    DemoCompany company{GetParam()};
    RunningHost hosts[2]{RunningHost{company.root()}, RunningHost{company.root()}};
    Keys keys = activate(hosts[0]);

    void side_by_side(const std::function<void(ApiClient&, int number)>& work)
    {
        std::latch start{clients};
        std::vector<std::jthread> threads;
        for (int number = 0; number < clients; ++number)
            threads.emplace_back([&, number] {
                ApiClient client{hosts[number % 2].port(), keys};
                start.arrive_and_wait();
                work(client, number);
            });
    }

    void all_send(const std::string& command, const std::function<ibundle(int number, int round)>& parameters)
    {
        side_by_side([&](ApiClient& client, int number) {
            for (int round = 0; round < rounds; ++round) {
                ApiReply reply = client.call(command, parameters(number, round));
                EXPECT_EQ(reply.code, 0) << command << ": " << reply.text;
            }
        });
    }

    int count(const std::string& rows) const
    {
        return std::stoi(company.value("select count(*) from " + rows));
    }
    std::size_t members_of(const std::string& code) const
    {
        ibundle document;
        vti::JsonFormat{}.read(company.value("select datbin from cab where cod = '" + code + "'"), document);
        return document.size();
    }
};

std::string own_name(int number, int round)
{
    return "n" + std::to_string(number * rounds + round);
}

std::string login(char kind, int round)
{
    return kind + std::to_string(round) + "@example.com";
}

TEST_P(WritersThreads, NoSettingIsLost)
{
    all_send("AddWSOParams", [](int number, int round) {
        return ibundle{{"wso", ibundle{{own_name(number, round), 1}}}};
    });
    all_send("OverrideWSOParams", [](int number, int round) {
        return ibundle{{"app", "app" + own_name(number, round)}, {"wso", ibundle{{"a", 1}}}};
    });
    EXPECT_EQ(members_of("sw_wso_par"), 2u * clients * rounds);
    all_send("SetPreferencias", [](int number, int round) {
        return ibundle{{"codigo_aplicacion", own_name(number, round)}, {"preferencias", ibundle{{"a", 1}}}};
    });
    EXPECT_EQ(members_of("ital_pref"), 1u * clients * rounds);
    all_send("Newcab", [](int number, int round) {
        return ibundle{{"cod", own_name(number, round)}, {"dat", "new"}};
    });
    EXPECT_EQ(count("cab where dat = 'new'"), clients * rounds);
}

TEST_P(WritersThreads, AWithdrawnKeyStaysWithdrawn)
{
    for (int round = 0; round < 5; ++round) {
        company.execute("update cab set dat = 'key' where cod = 'sw_wso_par'");
        side_by_side([](ApiClient& client, int number) {
            for (int i = 0; i < 6; ++i)
                if (number == 0 && i == 3)
                    EXPECT_EQ(client.call("DesActivacion").code, 0);
                else if (number == 1)
                    client.call("Newcab", {{"cod", "sw_wso_par"}, {"dat", "key"}});
                else
                    client.call("PutWSOParams", {{"wso_settings", ibundle{{"a", i}}}});
        });
        ASSERT_EQ(count("cab where dat = 'key'"), 0);
    }
}

TEST_P(WritersThreads, ALoginMakesOneUser)
{
    all_send("Putiusuario", [](int, int round) { return ibundle{{"user_key", login('a', round)}}; });
    all_send("Putusuario", [](int, int round) {
        return ibundle{
            {"usuario", ibundle{{"user", login('b', round)}, {"name", "B"}, {"autocrea_empleado", true}}}};
    });
    all_send("ConfiguraIUsuario", [](int, int round) {
        return ibundle{{"login", ibundle{{"usuario", login('c', round)}, {"resumen", "C"}}}};
    });
    EXPECT_EQ(count("ius"), 3 * rounds);
    EXPECT_EQ(count("per"), 2 * rounds);
    EXPECT_EQ(count("emp"), rounds);
}

TEST_P(WritersThreads, AYearIsOpenedOnce)
{
    all_send("GetCalendario", [](int, int round) { return ibundle{{"ano", 2030 + round}}; });
    EXPECT_EQ(count("calcab"), 1);
    EXPECT_EQ(count("calmes"), 12 * rounds);
    all_send("PutJornada", [](int number, int round) {
        return ibundle{{"codigo", own_name(number, round)},
                       {"resumen", "J"},
                       {"hora_entrada", 80000},
                       {"hora_salida", 90000}};
    });
    EXPECT_EQ(count("e_jor"), clients * rounds);
    all_send("AsignaJornadas", [](int number, int round) {
        ibundle period{{"jornada_ide", number + 1}, {"mes", 1}};
        return ibundle{{"calendario_ide", 1}, {"ano", 2030 + round}, {"periodos", ivarray::of(period)}};
    });
    EXPECT_EQ(count("caljor"), 31 * rounds);

    ado::Connection writer; // a year that is complete does not wait for it
    writer.open(company.connection());
    writer.begin();
    writer.execute("update ver set ver = ver");
    EXPECT_EQ(ApiClient(hosts[0].port(), keys).call("GetCalendario", {{"ano", 2030}}).code, 0);
}

INSTANTIATE_TEST_SUITE_P(Engines, WritersThreads, testing::Values(EngineType::sqlite, EngineType::mariadb));

} // namespace
} // namespace host
