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
    std::string encrypted_key;

    ActiveCompany()
    {
        std::string reply = *module.execute(
            request(company, "Activacion", {{"NumeroEmpresa", 1}, {"apikey", "key"}, {"uuid", "u"}}));
        ibundle document;
        vti::JsonFormat{}.read(reply.substr(reply.find('{'), reply.rfind('}') + 1 - reply.find('{')),
                               document);
        std::string public_key = document.get_string("response.data.public_key", "", '.');
        encrypted_key = core::base64_encode(service::encrypt_rsa(public_key, "key"));
        company.execute("insert into con (ide, emp, tip, cod, res, fecbaj) with recursive n(i) as "
                        "(select 101 union all select i + 1 from n where i < 100100) "
                        "select i, 0, 4, 'C' || i, 'Cliente ' || (i % 1000), 0 from n");
    }

    service::Request client_request(std::string_view command, ibundle parameters) const
    {
        parameters["apiKey"] = "key";
        parameters["rsa_apikey"] = encrypted_key;
        return request(company, command, std::move(parameters));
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
    const service::Request series = active_company().client_request("GetListaSeries", {{"tab", "cli"}});
    for (auto _ : state)
        if (module.execute(series)->find("\"code\":0") == std::string::npos)
            state.SkipWithError("refused");
}
BENCHMARK(reading_command)->Unit(benchmark::kMicrosecond)->ThreadRange(1, 8)->UseRealTime();

// Nearly all of it is the count.
void page_out_of_100000_concepts(benchmark::State& state)
{
    const service::Request customers = active_company().client_request("GetListaConcepto", {{"tab", "cli"}});
    for (auto _ : state)
        if (module.execute(customers)->find("\"count\":100000") == std::string::npos)
            state.SkipWithError("not all are there");
}
BENCHMARK(page_out_of_100000_concepts)->Unit(benchmark::kMillisecond);

} // namespace
