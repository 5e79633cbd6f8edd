#include "api_client.hpp"
#include "demo_company.hpp"
#include "pretty_json.hpp"
#include "running_host.hpp"

#include "commands/table.hpp"
#include "core/text/text.hpp"
#include "engines.hpp"
#include "service/module.hpp"

#include <filesystem>
#include <fstream>
#include <regex>

// Holds the conversations of tests/api with the real host. With RENEW set, the replies are written
// into the files instead of being compared.

namespace host {
namespace {

using database::EngineType;
using vti::ibundle;

constexpr std::string_view api_key = "the key of company 1";

// Keys differ from run to run. In Base64 they all begin alike.
std::string without_keys(std::string text)
{
    constexpr std::string_view mark = "…";
    for (std::size_t at = 0; (at = text.find("MII", at)) != std::string::npos; at += mark.size()) {
        std::size_t end = text.find_last_not_of('\\', text.find('"', at) - 1) + 1;
        text.replace(at, end - at, mark);
    }
    return text;
}

class Conversation {
public:
    explicit Conversation(EngineType engine)
        : company_(engine)
        , is_on_oracle_(engine == EngineType::oracle)
    {
        if (!database::is_pretended(engine))
            host_ = std::make_unique<RunningHost>(company_.root());
    }

    std::string answer(const std::string& line)
    {
        bool to_administration = line.starts_with(">>");
        std::string request = core::str_trim(line.substr(to_administration ? 2 : 1));
        std::size_t space = std::min(request.find(' '), request.size());
        ibundle parameters{{"application", "VAREROZUR"},
                           {"version", 10},
                           {"command", request.substr(0, space)},
                           {"dtoken", company_.access_token()}};
        if (!public_key_.empty())
            parameters.merge(keys_of(std::string{api_key}, public_key_));
        vti::JsonFormat{}.read(request.substr(space), parameters); // what the request says itself wins
        ibundle body{{"request", ibundle{{"parameters", parameters}}}};

        const std::string reply_text = post(vti::JsonFormat{}.write(body), to_administration);
        ibundle document, shown;
        if (vti::JsonFormat{}.read(reply_text, document) != 0)
            return reply_text;
        public_key_ = document.get_string("response.data.public_key", public_key_, '.');
        vti::JsonFormat{}.read(without_keys(reply_text), shown);
        ibundle& reply = shown.child_bundle("Response");
        reply.erase("meta_data");
        reply.erase("version");
        // Internet users have random codes, and numbers without a series hold the year.
        static const std::regex changing_code{"\"([0-9A-F]{24}|[A-Z]{3}[0-9]{2}\\.[0-9]{4})\""};
        std::string text = std::regex_replace(pretty_json(reply), changing_code, "\"…\"");
        // Oracle's pages are shorter, unless the request says how long they are.
        static const std::regex page_on_oracle{"(\"limit\": ?)30\\b"};
        return is_on_oracle_ ? std::regex_replace(text, page_on_oracle, "$0150") : text;
    }

    void prepare(const std::string& statement) { company_.execute(statement); }

private:
    std::string post(const std::string& body, bool to_administration)
    {
        if (!host_)
            return answer_of_this_process(body, to_administration);
        httplib::Client& client = to_administration ? host_->administration() : host_->clients();
        auto result = client.Post("/app", body, "application/json");
        if (!result || result->status != 200)
            return result ? "HTTP " + std::to_string(result->status) : "no reply";
        return result->body;
    }

    // Another process has no pretended engines.
    std::string answer_of_this_process(const std::string& body, bool to_administration)
    {
        const service::Module module{"VAREROZUR", "vtws-varerozur", "1", commands::all};
        const std::string reply = module
                                      .execute({.session = to_administration ? "" : "public=1&",
                                                .body = body,
                                                .path = company_.root(),
                                                .command = "app"})
                                      .value();
        constexpr std::string_view begin = "<body>", end = "</body>";
        const std::size_t first = reply.find(begin) + begin.size();
        return reply.substr(first, reply.rfind(end) - first);
    }

    DemoCompany company_;
    bool is_on_oracle_;
    std::unique_ptr<RunningHost> host_;
    std::string public_key_;
};

class ApiTest : public testing::TestWithParam<std::tuple<EngineType, std::string>> {};

TEST_P(ApiTest, Answers)
{
    const auto& [engine, path] = GetParam();
    const bool renews = std::getenv("RENEW");
    std::ifstream file(path);
    Conversation conversation{engine};
    std::string renewed, expected, actual;
    auto finish_reply = [&] {
        if (!renews) {
            EXPECT_EQ(core::str_trim(expected), actual) << "in " << path;
        }
        renewed += actual.empty() ? "" : actual + "\n\n";
        expected = actual = "";
    };
    for (std::string line; std::getline(file, line);) {
        bool is_reply = !line.empty() && std::string_view{"#!>"}.find(line[0]) == std::string_view::npos;
        if (is_reply || (line.empty() && !actual.empty())) {
            expected += line + "\n";
            continue;
        }
        finish_reply();
        renewed += line + "\n";
        if (line.starts_with("!"))
            conversation.prepare(line.substr(1));
        else if (line.starts_with(">"))
            actual = conversation.answer(line);
    }
    finish_reply();
    if (renews)
        std::ofstream(path) << core::str_rtrim(renewed) << "\n";
}

std::vector<std::string> conversations()
{
    std::vector<std::string> files;
    for (const auto& entry : std::filesystem::directory_iterator("tests/api"))
        if (entry.path().extension() == ".txt")
            files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    return files;
}

std::string name_of(const testing::TestParamInfo<ApiTest::ParamType>& info)
{
    const auto& [engine, path] = info.param;
    const std::string name = std::filesystem::path(path).stem().string();
    return engine == EngineType::sqlite ? name : name + "_on_" + testing::PrintToString(engine);
}

INSTANTIATE_TEST_SUITE_P(Conversations, ApiTest,
                         testing::Combine(database::all_and_pretended_engines,
                                          testing::ValuesIn(conversations())),
                         name_of);

class LongTextTest : public testing::TestWithParam<EngineType> {};

TEST_P(LongTextTest, IsKeptWholeOrRefused)
{
    Conversation conversation{GetParam()};
    conversation.answer(
        ">> Activacion {\"NumeroEmpresa\":1,\"apikey\":\"the key of company 1\",\"uuid\":\"u\"}");
    std::string text;
    for (int i = 0; i < 100'000; ++i)
        text += "ñ";
    for (std::string column : {"dat", "datant", "datbin"}) {
        std::string reply =
            conversation.answer("> Newcab {\"cod\":\"largo\",\"" + column + "\":\"" + text + "\"}");
        bool is_refused = reply.find("Propiedad incorrecta: " + column + "\"") != std::string::npos;
        bool is_kept = conversation.answer("> Readcab {\"cod\":\"largo\"}").find(text) != std::string::npos;
        EXPECT_NE(is_refused, is_kept) << column << ": " << reply;
    }
}

INSTANTIATE_TEST_SUITE_P(Engines, LongTextTest, database::all_and_pretended_engines);

} // namespace
} // namespace host
