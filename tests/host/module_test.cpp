#include "module_exports.hpp"

#include <gtest/gtest.h>

#include <thread>

// Calls the real module as a host does, through its exports.

namespace host {
namespace {

TEST(ModuleTest, TellsWhatItIsAndWhatItAccepts)
{
    DemoCompany company;
    EXPECT_EQ(module.moduletype(2), 1);
    EXPECT_EQ(module.moduletype(1), 0);
    const char* name = module.name();
    EXPECT_STREQ(module.version(), "3.0001.000020");
    EXPECT_STREQ(name, "VAREROZUR"); // stays until freemem_method

    service::Request call = request(company, "nada", {});
    EXPECT_TRUE(module.accept(&call));
    char* first = nullptr;
    char* second = nullptr;
    ASSERT_TRUE(module.execute(&first, &call));
    ASSERT_TRUE(module.test(&second, "", "", call.body.c_str(), "", call.path.c_str(), "app"));
    EXPECT_STREQ(first, second);
    module.freemem();

    for (auto change : {+[](service::Request& other) { other.command = "App"; },
                        +[](service::Request& other) { other.head = "application:OTHER\n"; },
                        +[](service::Request& other) { other.body = "{}"; }})
    {
        service::Request other = call;
        change(other);
        char* reply = nullptr;
        EXPECT_FALSE(module.execute(&reply, &other));
        EXPECT_EQ(reply, nullptr);
        module.freemem();
    }
}

TEST(ModuleTest, InformsAdministrators)
{
    TemporaryFolder folder;
    folder.write("root/vtws-varerozur.ini", "DB.DATA=S - D (SQLSERVER <ana|secret>)|2\nSMTP.PASS=secret\n");
    folder.write("root/Temporal/new.txt", "");
    service::Request call = request(folder / "root", "Readcab", {{"cod", "x"}});
    std::thread{[&] {
        char* reply = nullptr;
        EXPECT_TRUE(module.execute(&reply, &call));
        module.freemem();
    }}.join();

    call.log_name = "varerozur";
    for (const auto& [question, answer] : std::map<std::string, std::string>{
             {R"({"comando":"log","accion":"READ"})", "no indicada apiKey"},
             {R"({"comando":"ini","accion":"READ"})", "S - D (SQLSERVER )|2"},
             {R"({"comando":"ini","accion":"CHECK"})", "NO CONECTA"},
             {R"({"comando":"folder","accion":"READ","argumentos":{"nombre":"temporal"}})",
              R"("bin":{"temporal":{"archivos":{"new.txt")"},
             {R"({"comando":"folder"})", "\"code\":432001"},
             {R"({"comando":"READCAB"})", "\"READCAB\":{"},
         })
    {
        call.body = question;
        std::string reply = module.info(&call);
        EXPECT_NE(reply.find(answer), std::string::npos) << reply;
        EXPECT_EQ(reply.find("secret"), std::string::npos) << reply;
        module.freemem();
    }
}

// Right and wrong requests at once: every reply must be the caller's own.
TEST(ModuleThreads, AnswerEachItsOwnRequest)
{
    DemoCompany company;
    service::Request activation =
        request(company, "Activacion", {{"NumeroEmpresa", 1}, {"apikey", "key"}, {"uuid", "u"}});
    char* reply = nullptr;
    ASSERT_TRUE(module.execute(&reply, &activation));
    ASSERT_NE(std::string{reply}.find("\"code\":0"), std::string::npos) << reply;
    module.freemem();

    auto own_code = [](int number) { return "own code of " + std::to_string(number); };
    for (int number = 0; number < 8; ++number)
        company.execute("insert into cab (ide, emp, cod) values (" + std::to_string(100 + number) + ", 0, '" +
                        own_code(number) + "')");

    const char* seconds = std::getenv("SECONDS_OF_REQUESTS");
    auto end = std::chrono::steady_clock::now() + std::chrono::seconds{seconds ? std::atoi(seconds) : 3};
    auto work = [&](int number) {
        std::string own = own_code(number);
        service::Request right = request(company, "Readcab", {{"apiKey", "key"}, {"cod", own}});
        service::Request wrong = request(company, own, {{"apiKey", "key"}});
        service::Request stranger = request(company, "Readcab", {{"apiKey", own}, {"cod", own}});
        for (int i = 0; std::chrono::steady_clock::now() < end; ++i) {
            service::Request& call = i % 3 == 0 ? right : i % 3 == 1 ? wrong : stranger;
            const char* expected = i % 3 == 0 ? own.c_str() : i % 3 == 1 ? "\"code\":4," : "\"code\":408004,";
            char* text = nullptr;
            ASSERT_TRUE(module.execute(&text, &call));
            ASSERT_NE(std::string{text}.find(expected), std::string::npos) << text;
            module.freemem();
        }
    };
    std::vector<std::thread> threads;
    for (int number = 0; number < 8; ++number)
        threads.emplace_back(work, number);
    for (std::thread& thread : threads)
        thread.join();
}

} // namespace
} // namespace host
