#include "demo_company.hpp"
#include "raw_client.hpp"
#include "running_host.hpp"
#include "shell.hpp"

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
    // Any page could also show a reply in a window, as a page of this service.
    EXPECT_EQ(client.Post("/app", request, "text/plain")->get_header_value("Content-Security-Policy"),
              "default-src 'none'; sandbox");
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
    auto unread = client.Post("/app", "no document", "application/json");
    EXPECT_EQ(unread->status, 404);
    EXPECT_NE(unread->body, "");
    EXPECT_EQ(client.Post("/app", "<request><open></request>", "text/xml")->status, 404);
    EXPECT_EQ(client.Post("/app", "--x\r\n\r\n--x--", "multipart/form-data; boundary=x")->status, 415);
    EXPECT_EQ(client.Post("/app", request, "application/json")->status, 200);
}

TEST_F(HostTest, ReadsXmlToo)
{
    const std::string xml = "<request><parameters><application>VAREROZUR</application>"
                            "<command>nada</command><version>1</version></parameters></request>";
    for (std::string mark : {"", "\xEF\xBB\xBF"})
        EXPECT_EQ(host.clients().Post("/app", mark + xml, "text/xml")->body,
                  host.clients().Post("/app", request, "application/json")->body)
            << mark.size();
}

// Each connection has a thread. Who sends nothing that can be read leaves his line as well.
TEST_F(HostTest, AllConnectionsShareTheLogOfTheDay)
{
    company.add_setting("LOG.LVL=4");
    for (int i = 0; i < 3; ++i) {
        RawClient stranger{host.port()};
        stranger.write(http_post("{\"request\":"));
        stranger.read();
    }
    EXPECT_EQ(shell("ls " + company.root() + "/logs/varerozur | wc -l").output, "1\n");
    EXPECT_EQ(shell("grep -c 'http body' " + company.root() + "/logs/varerozur/*").output, "3\n");
}

TEST_F(HostTest, ABodyIsNeverReadAsARequest)
{
    const std::string hidden = http_post(request);
    const std::string rest = "Content-Length: " + std::to_string(hidden.size()) + "\r\n\r\n" + hidden +
                             "GET /last HTTP/1.1\r\nConnection: close\r\n\r\n";
    for (std::string head :
         {"POST /app HTTP/1.1\r\nOrigin: https://other.example\r\n",
          "POST /app HTTP/1.1\r\nContent-Type: multipart/form-data; boundary=x\r\n",
          "POST /nowhere HTTP/1.1\r\n", "GET /app HTTP/1.1\r\n", "OPTIONS /app HTTP/1.1\r\n",
          "POST /app HTTP/1.1\r\nContent-Length: 0\r\n", "POST /app HTTP/1.1\r\nContent-Length : 0\r\n",
          "POST /app HTTP/1.1\r\nTransfer-Encoding: gzip\r\n"})
    {
        RawClient client{host.administration_port()};
        client.write(head + rest);
        std::string replies = client.read_until("the connection ends");
        EXPECT_TRUE(replies.starts_with("HTTP/1.1 4")) << replies;
        EXPECT_EQ(replies.find("200 OK"), std::string::npos) << head;
    }
}

TEST_F(HostTest, NoPartOfARequestIsWithoutALimit)
{
    std::string chunks;
    for (int i = 0; i < 30; ++i)
        chunks += "1000\r\n" + std::string(0x1000, ' ') + "\r\n";
    for (const auto& [rest, status] : std::map<std::string, std::string>{
             {"Transfer-Encoding: chunked\r\n\r\n" + chunks + "0\r\n\r\n", "413"},
             {"Expect: 100-continue\r\nContent-Length: 9000000000\r\n\r\n", "413"},
             {"Content-Encoding: gzip\r\nContent-Length: 2\r\n\r\n{}", "415"},
             {"Long: " + std::string(40'000, 'x') + "\r\n\r\n", "431"},
         })
    {
        RawClient client{host.port()};
        client.write("POST /app HTTP/1.1\r\n" + rest);
        EXPECT_EQ(client.read().substr(0, 12), "HTTP/1.1 " + status) << rest.substr(0, 30);
    }
}

TEST(HostLimitsTest, DocumentsThatWouldUnfoldAreNotRead)
{
    DemoCompany company;
    RunningHost host{company.root()};
    auto status = [&](const std::string& body) {
        return host.clients().Post("/app", body, "text/plain")->status;
    };
    auto json = [](const std::string& value) { return "{\"more\":" + value + "," + request.substr(1); };
    auto xml = [](const std::string& element) {
        return "<request><parameters><application>VAREROZUR</application></parameters>" + element +
               "</request>";
    };
    std::string zeros, attributes;
    for (int i = 0; i < 1'000'000; ++i)
        zeros += "0,";
    for (int i = 0; i < 50'000; ++i)
        attributes += " a" + std::to_string(i) + "='>'";
    EXPECT_EQ(status(json("\"" + zeros + "\"")), 200);
    EXPECT_EQ(status(json("[" + zeros + "0]")), 404);
    EXPECT_EQ(status(json("\"" + zeros + zeros + zeros + "\"")), 413);
    EXPECT_EQ(status(xml("<e>" + attributes + "</e>")), 200);
    EXPECT_EQ(status(xml("<!-- ' --><e" + attributes + "/>")), 404);
    EXPECT_EQ(status("<!DOCTYPE request [<!ENTITY e 'x'>]>" + xml("")), 404);
}

TEST(HostLimitsTest, ARequestHasADeadlineAsAWhole)
{
    DemoCompany company;
    RunningHost host{company.root(), {"--deadline", "1"}};
    for (std::string beginning : {"POST /", "POST /app HTTP/1.1\r\nContent-Length: 9999\r\n\r\n"}) {
        RawClient client{host.port()};
        client.write(beginning);
        int sent = 0;
        while (++sent < 200 && ::send(client.socket(), "x", 1, MSG_NOSIGNAL) == 1)
            std::this_thread::sleep_for(std::chrono::milliseconds{50});
        EXPECT_LT(sent, 200) << beginning;
    }
}

TEST(HostLimitsTest, SlowClientsMakeRoomForOthers)
{
    DemoCompany company;
    RunningHost host{company.root(), {"--connections", "100", "--deadline", "600"}};
    const std::string large = http_post(request + std::string(200'000, ' '));
    std::vector<RawClient> slow;
    for (int i = 0; i < 80; ++i)
        slow.emplace_back(host.port()).write("POST /app HTTP/1.1\r\n");
    RawClient upload{host.port()};
    upload.write(large.substr(0, 100'000));
    for (int i = 0; i < 50; ++i)
        slow.emplace_back(host.port()).write("POST /app HTTP/1.1\r\n");
    upload.write(large.substr(100'000));
    EXPECT_NE(upload.read_until("}}").find("\"code\":4,"), std::string::npos);
    EXPECT_EQ(host.clients().Post("/app", request, "application/json")->status, 200);
    auto is_left = [](const RawClient& client) {
        char byte;
        return ::recv(client.socket(), &byte, 1, MSG_DONTWAIT) == 0 || errno != EAGAIN;
    };
    EXPECT_GE(std::ranges::count_if(slow, is_left), 30);
}

TEST(HostLimitsTest, HalvesOfLargeBodiesMakeRoomButNotSmallOnes)
{
    DemoCompany company;
    RunningHost host{company.root()};
    const std::string post = http_post(request + std::string(40'000, ' '));
    RawClient phone{host.port()};
    phone.write(post.substr(0, 30'000));
    std::vector<RawClient> halves;
    const std::string half = http_post(std::string(4'000'000, ' ')).substr(0, 2'000'000);
    for (int i = 0; i < 160; ++i)
        halves.emplace_back(host.port()).write(half);
    EXPECT_EQ(halves.front().read(), "");
    phone.write(post.substr(30'000));
    EXPECT_NE(phone.read_until("}}").find("\"code\":4,"), std::string::npos);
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

} // namespace
} // namespace host
