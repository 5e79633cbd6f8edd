#include "api_client.hpp"
#include "demo_company.hpp"
#include "engines.hpp"
#include "mariadb_server.hpp"
#include "raw_client.hpp"
#include "shell.hpp"

#include "dictionary/company_database.hpp"
#include "platform/file.hpp"

#include <gtest/gtest.h>

#include <poll.h>

#include <filesystem>
#include <future>

// The service as its operator meets it: databases are made, things change while it runs, servers hang.

namespace host {
namespace {

using namespace std::chrono_literals;
using testing::IsSubstring;
using vti::ibundle;

constexpr int not_authorized = 408004, no_connection = 204001;
const std::string make_older = "update ver set ver = '20230501'";

ShellResult administer(const std::string& arguments)
{
    return shell("umask 022; " VTWS_ADMIN " " + arguments + " 2>&1");
}

TEST(OperationTest, ADatabaseForOneCompanyTakesNoSecond)
{
    DemoCompany company;
    ShellResult second = administer("company '" + company.root() + "/company.db (SQLITE)' 2 Sur");
    EXPECT_EQ(second.status, 1);
    EXPECT_PRED_FORMAT2(IsSubstring, "create --companies", second.output);
    EXPECT_PRED_FORMAT2(IsSubstring, "numbered from 1",
                        administer("company '" + company.root() + "/company.db (SQLITE)' 0 Sur").output);
}

TEST(OperationTest, TheDemonstrationHasRowsForTheTablesOfToday)
{
    const DemoCompany company;
    const ShellResult filled =
        shell("sqlite3 -bail " + company.root() + "/company.db <examples/company/rows.sql 2>&1");
    EXPECT_EQ(filled.status, 0) << filled.output;
    EXPECT_EQ(company.value("select count(*) from calmes where length(dias) = 31"), "24");
}

TEST(OperationTest, ACompanyTakesNoNumberOfAConsolidation)
{
    for (auto engine : {database::EngineType::sqlite, database::EngineType::mariadb}) {
        DemoCompany company{engine};
        company.execute("insert into c_emp (ide, numdes) values (900, 0), (901, 7)");
        for (auto [number, answer] : {std::pair{"7", "consolidation"},
                                      {"2007", "consolidation"},
                                      {"8", "create --companies"},
                                      {"1000", "create --companies"}})
            EXPECT_PRED_FORMAT2(
                IsSubstring, answer,
                administer("company '" + company.connection() + "' " + number + " Sur").output);
    }
}

TEST(OperationTest, CompaniesStayApart)
{
    TemporaryFolder folder;
    const std::string database = folder / "company.db (SQLITE)";
    for (std::string arguments : {"create --companies '" + database + "'",
                                  "company '" + database + "' 1 Norte", "company '" + database + "' 2 Sur"})
        ASSERT_EQ(administer(arguments).status, 0) << arguments;
    using enum std::filesystem::perms;
    EXPECT_EQ(std::filesystem::status(folder / "company.db").permissions(), owner_read | owner_write);

    folder.write("vtws-varerozur.ini", "DB.DATA=" + database + "|1\n");
    RunningHost host{folder.path};
    ApiClient north{host.port(), activate(host, "north")};
    EXPECT_THROW(activate(host, "north", {{"NumeroEmpresa", 2}}), std::runtime_error);
    ApiClient south{host.port(), activate(host, "south", {{"NumeroEmpresa", 2}})};
    EXPECT_NE(south.call("Newcab", {{"cod", "sw_wso_par"}, {"dat", "north"}}).code, 0);

    ASSERT_EQ(north.call("Newcab", {{"cod", "mail"}, {"dat", "password"}}).code, 0);
    const int mail = north.call("Readcab", {{"cod", "mail"}, {"emp", 1}}).data.get_long("ide");
    EXPECT_EQ(south.call("Readcab", {{"cod", "mail"}}).data.get_string("dat"), "");
    EXPECT_EQ(south.call("Readcab", {{"cod", "mail"}, {"emp", 1}}).code, not_authorized);
    EXPECT_EQ(south.call("Newcab", {{"cod", "mail"}, {"emp", 1}, {"dat", "x"}}).code, not_authorized);
    EXPECT_EQ(south.call("Newcab", {{"cod", "mail"}, {"ide", mail}, {"dat", "x"}}).code, not_authorized);
    EXPECT_EQ(north.call("Readcab", {{"cod", "mail"}}).data.get_string("dat"), "password");
    EXPECT_EQ(south.call("Newcab", {{"cod", "common"}, {"emp", 0}, {"dat", "x"}}).code, 0);

    int row = south.call("Readcab", {{"cod", "emp_multiples"}, {"emp", -99}}).data.get_long("ide");
    for (const ibundle& attempt :
         {ibundle{{"cod", "emp_multiples"}, {"emp", -99}, {"dat", "0"}},
          ibundle{{"cod", "EMP_Multiples "}, {"emp", "-099"}}, ibundle{{"cod", "another"}, {"ide", row}}})
        EXPECT_EQ(south.call("Newcab", attempt).code, not_authorized) << attempt.to_json_text();

    ASSERT_EQ(north.call("Putiusuario", {{"user_key", "ana@example.com"}}).code, 0);
    EXPECT_EQ(north.call("GetlistaIUsuarios").data.get_long("count", -1), 1);
    EXPECT_EQ(south.call("GetlistaIUsuarios").data.get_long("count", -1), 0);

    // One address in both is two users, who may act for the same customer.
    dictionary::CompanyDatabase companies;
    ASSERT_EQ(
        companies.connect_database(database::new_database(database::EngineType::sqlite, "company", folder)),
        0);
    ASSERT_EQ(companies.execute_sql("insert into con (ide, emp, tip, cod) values (900, 0, 4, 'shared')"), 0);
    const ibundle login{{"usuario", "ana@example.com"}, {"resumen", "Ana"}}, customer{{"ide", 900}};
    for (ApiClient* company : {&north, &south})
        ASSERT_EQ(
            company
                ->call("ConfiguraIUsuario", {{"login", login}, {"origen", ibundle{{"clientes", customer}}}})
                .code,
            0);
    ASSERT_EQ(north.call("ConfiguraIUsuario", {{"login", login}}).code, 0);
    auto customers = [](ApiClient& company) {
        return company.call("GetIUsuario", {{"usuario", "ana@example.com"}})
            .data.get_array("clientes")
            .size();
    };
    EXPECT_EQ(customers(north), 0);
    EXPECT_EQ(customers(south), 1);
}

TEST(OperationTest, TheNextRequestSeesWhatChanged)
{
    DemoCompany company;
    RunningHost host{company.root()};
    ApiClient client{host.port(), activate(host)};
    auto users = [&] { return client.call("GetlistaIUsuarios").data.get_long("count", -1); };

    // A parameter and the version, written by another process.
    ASSERT_EQ(client.call("Putiusuario", {{"user_key", "ana@example.com"}}).code, 0);
    company.execute("update con set emp = 1 where tip = 709");
    EXPECT_EQ(users(), 0);
    company.execute("insert into cab (ide, emp, cod, dat) values (90, -99, 'emp_multiples', '1')");
    EXPECT_EQ(users(), 1);
    const std::string version = company.value("select ver from ver");
    company.execute("update ver set ver = ''");
    EXPECT_EQ(users(), -1);
    company.execute("update ver set ver = '" + version + "'");
    EXPECT_EQ(users(), 1);

    // A key that is wrong, one that is withdrawn, and a pair that is replaced.
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(client.call("GetWSOParams", {{"rsa_apikey", "AAAA"}}).code, not_authorized);
    ASSERT_EQ(client.call("DesActivacion").code, 0);
    EXPECT_EQ(client.call("GetWSOParams").code, not_authorized);
    ApiClient renewed{host.port(), activate(host)};
    EXPECT_EQ(renewed.call("GetWSOParams").code, 0);
    EXPECT_EQ(client.call("GetWSOParams").code, not_authorized);
}

TEST(OperationTest, TheLogShowsNoSettingsOfAnActivation)
{
    DemoCompany company;
    company.add_setting("LOG.LVL=9");
    RunningHost host{company.root()};
    activate(host, "key", {{"wso_settings", ibundle{{"smtp", ibundle{{"password", "hidden word"}}}}}});
    std::string log = shell("cat " + company.root() + "/logs/*/*").output;
    EXPECT_PRED_FORMAT2(IsSubstring, "wso_config", log);
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "hidden word", log);
}

TEST(OperationTest, TheLogTellsItsOwnerWhoWasRefused)
{
    DemoCompany company;
    RunningHost host{company.root()};
    activate(host);
    host.clients().Post("/app", {{"X-Forwarded-For", "192.0.2.7"}, {"REMOTE_ADDR", "192.0.2.8"}},
                        request_body("GetListaSeries", {{"apiKey", "guessed"}}), "application/json");
    EXPECT_PRED_FORMAT2(IsSubstring, "GetListaSeries desde 127.0.0.1 (192.0.2.7), empresa " + company.root(),
                        shell("cat " + company.root() + "/logs/*/*").output);
    EXPECT_EQ(shell("stat -c %a " + company.root() + "/logs/*/*").output, "600\n");
}

TEST(OperationTest, TellsWhyItCannotListen)
{
    DemoCompany company;
    RunningHost host{company.root()};
    auto start = [&](const std::string& address) {
        return shell("timeout 5 " VTWS_HOST " --root " + company.root() + " --listen " + address + " 2>&1")
            .output;
    };
    EXPECT_PRED_FORMAT2(IsSubstring, "another program", start("127.0.0.1:" + std::to_string(host.port())));
    EXPECT_PRED_FORMAT2(IsSubstring, "no such address", start("192.0.2.1:0"));
}

TEST(OperationTest, ADatabaseThatHangsHoldsUpOnlyItsOwnRequests)
{
    DemoCompany company, other{database::EngineType::mariadb};
    company.add_setting("far-DB.DATA=" + other.connection() + "Time Limit=2|1");
    RunningHost host{company.root()};
    const ibundle far{{"subdominio", "far"}, {"cod", "x"}};
    Keys keys = activate(host);
    activate(host, "key", far);

    MariadbServer::signal(SIGSTOP);
    std::vector<std::future<int>> waiting;
    for (int i = 0; i < 24; ++i) // more than take turns
        waiting.push_back(std::async(std::launch::async, [&, i] {
            return ApiClient(host.port(), keys).call(i % 2 ? "Readcab" : "GetListaEmpresas", far).code;
        }));
    std::this_thread::sleep_for(200ms);
    EXPECT_EQ(ApiClient(host.port(), keys).call("Readcab", {{"cod", "x"}}).code, 0);
    EXPECT_EQ(host.administration().Post("/info", "{}", "application/json")->status, 200);
    EXPECT_EQ(waiting.back().wait_for(0s), std::future_status::timeout);
    for (std::future<int>& request : waiting)
        EXPECT_EQ(request.get(), no_connection);
    MariadbServer::signal(SIGCONT);
    EXPECT_EQ(ApiClient(host.port(), keys).call("Readcab", far).code, 0);
}

TEST(OperationTest, LargeRequestsWaitForRoomAndSmallOnesDoNot)
{
    DemoCompany company, other{database::EngineType::mariadb};
    company.add_setting("far-DB.DATA=" + other.connection() + "|1");
    RunningHost host{company.root()};
    Keys keys = activate(host);
    ibundle far{{"subdominio", "far"}, {"cod", "x"}, {"more", zeros(90'000)}};
    activate(host, "key", far);
    far.merge(keys);
    const std::string request = http_post(request_body("Readcab", far)); // making it takes long

    MariadbServer::signal(SIGSTOP);
    constexpr int clients = 24; // twice as many as have room
    std::vector<RawClient> large;
    for (int i = 0; i < clients; ++i)
        large.emplace_back(host.port()).write(request);
    // The end comes without a word for those that the host has not read whole.
    const std::string has_unread =
        core::text_printf("grep -Eq ':%04X [0-9A-F:]+ 01 [0-9A-F]+:0*[1-9A-F]' /proc/net/tcp", host.port());
    while (shell(has_unread).status == 0)
        std::this_thread::sleep_for(10ms);
    EXPECT_EQ(ApiClient(host.port(), keys).call("Readcab", {{"cod", "x"}}).code, 0);
    host.signal(SIGTERM); // those without room are told at once
    std::vector<pollfd> answers;
    for (const RawClient& client : large)
        answers.push_back({.fd = client.socket(), .events = POLLIN, .revents = 0});
    EXPECT_GT(::poll(answers.data(), answers.size(), 10'000), 0);
    MariadbServer::signal(SIGCONT);
    int refused = 0;
    for (RawClient& client : large)
        refused += client.read().starts_with("HTTP/1.1 503");
    EXPECT_GT(refused, 0);
    EXPECT_LT(refused, clients);
}

TEST(OperationTest, AnUpgradeHoldsUpOnlyItsOwnRequests)
{
    DemoCompany company, other;
    company.add_setting("far-DB.DATA=" + other.connection() + "|1");
    RunningHost host{company.root()};
    const ibundle far{{"subdominio", "far"}, {"cod", "x"}};
    Keys keys = activate(host);
    activate(host, "key", far);
    company.execute(make_older);
    other.execute(make_older);

    platform::File upgrade_of_another_process;
    ASSERT_TRUE(upgrade_of_another_process.open(other.root() + "/company.db-upgrade",
                                                platform::OpenMode::create, platform::Sharing::exclusive));
    auto ask = [&](ibundle parameters) {
        return std::async(std::launch::async, [&, parameters] {
            return ApiClient(host.port(), keys).call("Readcab", parameters).code;
        });
    };
    std::future<int> waiting[] = {ask(far), ask(far)};
    std::this_thread::sleep_for(200ms);
    EXPECT_EQ(ask({{"cod", "x"}}).get(), 0);
    EXPECT_EQ(host.administration().Post("/info", "{}", "application/json")->status, 200);
    EXPECT_EQ(waiting[0].wait_for(0s), std::future_status::timeout);
    upgrade_of_another_process.close();
    for (std::future<int>& request : waiting)
        EXPECT_EQ(request.get(), 0);
    EXPECT_EQ(other.value("select count(*) from log where ope = 25"), "1");
}

TEST(OperationTest, TheCheckTellsWhyAnUpgradeStopsAndWhereItsLogIs)
{
    DemoCompany company;
    company.execute("update ver set ver = '20230314'");
    company.execute("insert into congeacam (ide, est, anumotv) with recursive n(i) as (select 1 union all "
                    "select i + 1 from n where i < 2000) select i, '1', hex(zeroblob(500)) from n");
    const std::string check = VTWS_ADMIN " check '" + company.root() + "/company.db (SQLITE)' 2>&1";

    // To the engine, files that may not grow are a full disk.
    ShellResult stopped = shell("trap '' XFSZ; ulimit -f 1000; " + check);
    EXPECT_EQ(stopped.status, 1);
    for (const char* text : {"20230314 -> 20230502", "disk", "chequeover"})
        EXPECT_PRED_FORMAT2(IsSubstring, text, stopped.output);
    EXPECT_EQ(company.value("select ver from ver"), "20230314");
    EXPECT_EQ(company.value("select count(*) from congeacam where est = '1'"), "2000");

    ShellResult finished = shell(check);
    EXPECT_EQ(finished.status, 0);
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "AVISO", finished.output);
    EXPECT_EQ(company.value("select count(*) from congeacam where est = '01'"), "2000");

    company.execute("update ver set ver = '20991231'");
    EXPECT_EQ(shell(check).status, 1) << "it would fit the tables of a newer version to its own";
}

TEST(OperationTest, TheEndWaitsOnlyForRequestsThatHaveArrivedWhole)
{
    DemoCompany company;
    company.add_setting("LOG.LVL=9");
    RunningHost host{company.root()};
    activate(host);
    ado::Connection writer;
    writer.open(company.connection());
    writer.begin();
    RawClient whole{host.port()}, partial{host.port()};
    partial.write(http_post("{}").substr(0, 30));
    whole.write(http_post(request_body("Newcab", {{"apiKey", "key"}, {"cod", "running"}})));
    while (shell("grep -rq running " + company.root() + "/logs").status != 0)
        std::this_thread::sleep_for(10ms);

    host.signal(SIGTERM);
    EXPECT_EQ(partial.read(), "");
    writer.rollback();
    EXPECT_PRED_FORMAT2(IsSubstring, "\"code\":0", whole.read_until("}}"));
}

} // namespace
} // namespace host
