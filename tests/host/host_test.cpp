#include "demo_company.hpp"
#include "raw_client.hpp"
#include "running_host.hpp"

#include <gtest/gtest.h>

#include <csignal>
#include <thread>

namespace host {
namespace {

const std::string request =
    R"({"request":{"parameters":{"application":"VAREROZUR","command":"nada","version":1}}})";

struct HostTest : testing::Test {
    DemoCompany company;
    RunningHost host{company.root(), {"--origin", "https://app.example", "--max-body", "100000"}};
};

TEST_F(HostTest, OnlyKnownPagesMayReadReplies)
{
    httplib::Client& client = host.clients();
    for (const auto& [origin, allowed] : std::map<std::string, std::string>{
             {"https://app.example", "https://app.example"}, {"https://other.example", ""}})
    {
        httplib::Headers headers{{"Origin", origin}, {"Access-Control-Request-Headers", "content-type"}};
        for (const auto& result :
             {client.Options("/app", headers), client.Post("/app", headers, request, "text/plain"),
              client.Post("/nowhere", headers, request, "text/plain")})
        {
            ASSERT_TRUE(result);
            EXPECT_EQ(result->get_header_value("Access-Control-Allow-Origin"), allowed) << result->status;
        }
    }
    // Any page could send a request to a local address.
    auto refused =
        host.administration().Post("/app", {{"Origin", "https://app.example"}}, request, "text/plain");
    EXPECT_EQ(refused->status, 403);
}

TEST_F(HostTest, BadRequestsCostOnlyThemselves)
{
    httplib::Client& client = host.clients();
    const std::string padding(50'000, ' '); // a form of this size is what "curl -d" sends
    EXPECT_EQ(client.Post("/app", request + padding, "application/x-www-form-urlencoded")->status, 200);
    EXPECT_EQ(client.Post("/app", std::string(200'000, ' '), "application/json")->status, 413);
    EXPECT_EQ(client.Post("/app", "no document", "application/json")->status, 404);
    EXPECT_EQ(client.Post("/app", "<request><open></request>", "text/xml")->status, 404);
    EXPECT_EQ(client.Post("/app", "--x\r\n\r\n--x--", "multipart/form-data; boundary=x")->status, 415);
    EXPECT_EQ(client.Post("/app", request, "application/json")->status, 200);
}

TEST_F(HostTest, ReadsXmlToo)
{
    const std::string xml = "<request><parameters><application>VAREROZUR</application>"
                            "<command>nada</command><version>1</version></parameters></request>";
    EXPECT_EQ(host.clients().Post("/app", xml, "text/xml")->body,
              host.clients().Post("/app", request, "application/json")->body);
}

TEST_F(HostTest, SilentClientsHoldUpNobody)
{
    std::vector<RawClient> silent;
    for (int i = 0; i < 200; ++i)
        silent.emplace_back(host.port()).write("POST /app HTTP/1.1\r\n");
    EXPECT_EQ(host.clients().Post("/app", request, "application/json")->status, 200);
}

TEST_F(HostTest, ManyClientsStayConnected)
{
    std::vector<RawClient> clients;
    for (int i = 0; i < 200; ++i)
        clients.emplace_back(host.port());
    for (RawClient& client : clients)
        client.write(http_post(request));
    for (RawClient& client : clients)
        ASSERT_NE(client.read_until("}}").find("\"code\":4,"), std::string::npos);
    clients.front().write(http_post(request));
    EXPECT_NE(clients.front().read_until("}}").find("\"code\":4,"), std::string::npos);
}

TEST_F(HostTest, WhoWaitsForABusyHostIsNotTakenForSilent)
{
    RawClient client{host.port()};
    client.write(http_post(request));
    client.read_until("}}");
    std::this_thread::sleep_for(std::chrono::milliseconds{100}); // until it counts as waiting
    host.signal(SIGSTOP);
    std::this_thread::sleep_for(std::chrono::seconds{6}); // longer than its patience
    client.write(http_post(request));
    host.signal(SIGCONT);
    EXPECT_NE(client.read_until("}}").find("\"code\":4,"), std::string::npos);
}

TEST_F(HostTest, RequestsMayComeInPiecesAndInRows)
{
    const std::string post = http_post(request);
    RawClient client{host.port()};
    client.write(post + post + post.substr(0, 100));
    for (int i = 0; i < 2; ++i)
        EXPECT_NE(client.read_until("}}").find("\"code\":4,"), std::string::npos);
    client.write(post.substr(100));
    EXPECT_NE(client.read_until("}}").find("\"code\":4,"), std::string::npos);
}

TEST_F(HostTest, EndsWhenRunningRequestsAreAnswered)
{
    RawClient client{host.port()};
    client.write("POST /app HTTP/1.1\r\nExpect: 100-continue\r\nContent-Length: " +
                 std::to_string(request.size()) + "\r\n\r\n");
    ASSERT_NE(client.read_until("\r\n\r\n").find("100"), std::string::npos); // now it runs
    std::thread operation{[&] { host.end(); }};
    std::this_thread::sleep_for(std::chrono::milliseconds{50});
    client.write(request);
    EXPECT_NE(client.read_until("}}").find("\"code\":4,"), std::string::npos);
    operation.join();
}

} // namespace
} // namespace host
