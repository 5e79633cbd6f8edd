#include "commands/table.hpp"
#include "core/base64.hpp"
#include "dictionary/company_database.hpp"
#include "host/demo_company.hpp"
#include "service/cryptography.hpp"
#include "service/module.hpp"
#include "variant/json_format.hpp"

#include <benchmark/benchmark.h>

// A reading command with an encrypted key, beside what it cannot do without: one private RSA
// operation and its SQL.

namespace {

using vti::ibundle;

const service::Module module{"VAREROZUR", "vtws-varerozur", "benchmark", commands::all};

service::Request request(const host::DemoCompany& company, std::string_view command, ibundle parameters)
{
    parameters["application"] = "VAREROZUR";
    parameters["command"] = command;
    parameters["version"] = 10;
    ibundle body{{"request", ibundle{{"parameters", std::move(parameters)}}}};
    return {.body = vti::JsonFormat{}.write(body), .path = company.root(), .command = "app"};
}

struct ActiveCompany {
    host::DemoCompany company;
    std::string public_key;
    service::Request series;

    ActiveCompany()
    {
        std::string reply = *module.execute(request(
            company, "Activacion", {{"NumeroEmpresa", 1}, {"apikey", "key"}, {"uuid", "u"}}));
        ibundle document;
        vti::JsonFormat{}.read(reply.substr(reply.find('{'), reply.rfind('}') + 1 - reply.find('{')), document);
        public_key = document.get_string("response.data.public_key", "", '.');
        series = request(company, "GetListaSeries",
                         {{"tab", "cli"},
                          {"apiKey", "key"},
                          {"rsa_apikey", core::base64_encode(service::encrypt_rsa(public_key, "key"))}});
    }
};

ActiveCompany& active_company()
{
    static ActiveCompany company;
    return company;
}

void private_rsa_operation(benchmark::State& state)
{
    service::KeyPair keys = service::generate_rsa_keys();
    std::string encrypted = service::encrypt_rsa(keys.public_key, "key");

    for (auto _ : state)
        benchmark::DoNotOptimize(service::decrypt_rsa(keys.private_key, encrypted));
}
BENCHMARK(private_rsa_operation)->Unit(benchmark::kMicrosecond);

void reading_command(benchmark::State& state)
{
    const service::Request& series = active_company().series;
    for (auto _ : state)
        if (module.execute(series)->find("\"code\":0") == std::string::npos)
            state.SkipWithError("refused");
}
BENCHMARK(reading_command)->Unit(benchmark::kMicrosecond)->ThreadRange(1, 8)->UseRealTime();

} // namespace
