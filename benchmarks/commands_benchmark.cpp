#include "core/text/base64.hpp"
#include "host/module_exports.hpp"
#include "host/raw_client.hpp"
#include "host/running_host.hpp"
#include "server/open_files.hpp"
#include "service/api_common.hpp"
#include "service/cryptography.hpp"

#include <benchmark/benchmark.h>

#include <sys/epoll.h>

#include <fstream>

// A reading command with an encrypted key: beside what it cannot do without (one private RSA
// operation and its SQL), through the module's exports, and through the host.

namespace host {
namespace {

std::string execute(const service::Request& call)
{
    char* text = nullptr;
    std::string reply = module.execute(&text, &call) ? text : "";
    module.freemem();
    return reply;
}

bool is_success(std::string_view reply)
{
    return reply.find("\"code\":0") != std::string_view::npos;
}

struct ActiveCompany : DemoCompany {
    std::string encrypted_key;

    ActiveCompany()
    {
        std::string reply = host::execute(
            request(*this, "Activacion", {{"NumeroEmpresa", 1}, {"apikey", "key"}, {"uuid", "u"}}));
        vti::ibundle document;
        vti::JsonFormat{}.read(reply.substr(reply.find('{'), reply.rfind('}') + 1 - reply.find('{')),
                               document);
        std::string public_key = document.get_string("response.data.public_key", "", '.');
        encrypted_key = core::base64_encode(service::encrypt_rsa(public_key, "key"));
        execute("insert into con (ide, emp, tip, cod, res, fecbaj) with recursive n(i) as "
                "(select 101 union all select i + 1 from n where i < 100100) "
                "select i, 0, 4, 'C' || i, 'Cliente ' || (i % 1000), 0 from n");
    }

    service::Request about_customers(const std::string& command) const
    {
        return request(*this, command, {{"tab", "cli"}, {"apiKey", "key"}, {"rsa_apikey", encrypted_key}});
    }
};

const ActiveCompany& company()
{
    static const ActiveCompany it;
    return it;
}

void private_rsa_operation(benchmark::State& state)
{
    service::KeyPair keys = service::generate_rsa_keys();
    std::string encrypted = service::encrypt_rsa(keys.public_key, "key");

    for (auto _ : state)
        benchmark::DoNotOptimize(service::decrypt_rsa(keys.private_key, encrypted));
}
BENCHMARK(private_rsa_operation)->Unit(benchmark::kMicrosecond);

void sql_of_reading_command(benchmark::State& state)
{
    const std::string series = " from sercon where emp in (0, 1) and act = 1 and tip = 4";
    const database::Statement statements[] = {
        "select emp, dat from cab where cod = 'sw_wso_par' and dat = 'key'",
        "select datbin from cab where cod = 'sw_auth_keys' and emp = 1",
        "select count(*)" + series,
        "select ide, cod, res" + series + " order by res, ide limit 50 offset 0",
    };
    dictionary::CompanyDatabase database;
    database.connect_database(company().connection());
    service::ApiCommon api{database};
    for (auto _ : state)
        for (const database::Statement& statement : statements)
            api.each_row(statement, [](const service::RowReader&) { return true; });
}
BENCHMARK(sql_of_reading_command)->Unit(benchmark::kMicrosecond);

void reading_command(benchmark::State& state)
{
    const service::Request series = company().about_customers("GetListaSeries");
    for (auto _ : state)
        if (!is_success(execute(series)))
            state.SkipWithError("refused");
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(reading_command)->Unit(benchmark::kMicrosecond)->ThreadRange(1, 8)->UseRealTime()->MinTime(3);

// Each client asks again as soon as it has its reply. They share the processors with the host, so
// they are all played by one thread that does as little as it can.
void reading_command_over_http(benchmark::State& state)
{
    allow_all_files();
    static const RunningHost host{company().root()};
    const std::string post = http_post(company().about_customers("GetListaSeries").body);
    const int events = ::epoll_create1(0);
    std::vector<RawClient> clients;
    for (std::uint32_t i = 0; i < state.range(); ++i) {
        clients.emplace_back(host.port()).write(post);
        epoll_event event{EPOLLIN, {.u32 = i}};
        ::epoll_ctl(events, EPOLL_CTL_ADD, clients.back().socket(), &event);
    }
    for (auto _ : state) {
        epoll_event event;
        ::epoll_wait(events, &event, 1, -1);
        RawClient& client = clients[event.data.u32];
        if (!is_success(client.read())) {
            state.SkipWithError("refused");
            break;
        }
        client.write(post);
    }
    state.SetItemsProcessed(state.iterations());
    ::close(events);
}
BENCHMARK(reading_command_over_http)
    ->ArgName("clients")
    ->Arg(8)
    ->Arg(64)
    ->Arg(1000)
    ->Unit(benchmark::kMicrosecond)
    ->UseRealTime()
    ->MinTime(3);

double resident_kilobytes()
{
    long size = 0, resident = 0;
    std::ifstream{"/proc/self/statm"} >> size >> resident;
    return resident * ::sysconf(_SC_PAGESIZE) / 1024;
}

void memory_after_requests(benchmark::State& state)
{
    const service::Request series = company().about_customers("GetListaSeries");
    int count = 0;
    for (auto _ : state) {
        execute(series);
        if (++count == 1000 || count == state.max_iterations)
            state.counters["kB_after_" + std::to_string(count)] = resident_kilobytes();
    }
}
BENCHMARK(memory_after_requests)->Unit(benchmark::kMicrosecond)->Iterations(100'000);

// Nearly all of it is the count.
void page_out_of_100000_concepts(benchmark::State& state)
{
    const service::Request customers = company().about_customers("GetListaConcepto");
    for (auto _ : state)
        if (execute(customers).find("\"count\":100000") == std::string::npos)
            state.SkipWithError("not all are there");
}
BENCHMARK(page_out_of_100000_concepts)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace host
