/*
 * Measures a reading command at several depths: its kind of SQL alone, a call through the module's
 * exports, and requests over HTTP to a running host. Demo companies are built once, activated to
 * obtain a public key, and shared by the benchmarks that use them. For HTTP, one thread plays a
 * crowd of clients with prepared posts, and the replies per second are divided by the RSA
 * decryptions per second measured beforehand. Memory is read from /proc, both for this process and
 * for the host.
 */
#include "host/module_exports.hpp"
#include "host/raw_client.hpp"
#include "host/running_host.hpp"
#include "server/open_files.hpp"
#include "service/api_common.hpp"
#include "service/company_keys.hpp"
#include "service/cryptography.hpp"

#include <benchmark/benchmark.h>

#include <sys/epoll.h>

#include <atomic>
#include <filesystem>
#include <fstream>
#include <latch>
#include <thread>

// A reading command through the module's exports, and over HTTP beside the RSA decryptions that all
// processors can do: the column "of_rsa" is that ratio.

namespace host {
namespace {

// The reply is copied into a string before freemem() is called, so it does not depend on the
// module's buffer. A failed call gives an empty string, which is_success() rejects.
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
    std::string public_key;
    Keys keys;

    // Activates the company with the plain key "key", then keeps the public key from the reply and
    // the request keys made from both.
    ActiveCompany()
    {
        std::string reply = host::execute(
            request(*this, "Activacion", {{"NumeroEmpresa", 1}, {"apikey", "key"}, {"uuid", "u"}}));
        vti::ibundle document;
        // Cuts the reply from its first to its last brace, so that text around the JSON does not
        // reach the parser.
        vti::JsonFormat{}.read(reply.substr(reply.find('{'), reply.rfind('}') + 1 - reply.find('{')),
                               document);
        public_key = document.get_string("response.data.public_key", "", '.');
        keys = keys_of("key", public_key);
    }

    service::Request about_customers(const std::string& command, Keys shown = {}) const
    {
        shown.merge(keys);
        // Set after the merge, so that "tab" is "cli" whatever the caller passed.
        shown["tab"] = "cli";
        return request(*this, command, std::move(shown));
    }
};

const ActiveCompany& company()
{
    // Adds the rows 101 to 100100, which are 100,000 in number; page_out_of_100000_concepts looks
    // for exactly that count. The remainder by 1000 gives a thousand different names, each shared
    // by a hundred rows.
    static const struct WithCustomers : ActiveCompany {
        WithCustomers()
        {
            execute("insert into con (ide, emp, tip, cod, res, fecbaj) with recursive n(i) as "
                    "(select 101 union all select i + 1 from n where i < 100100) "
                    "select i, 0, 4, 'C' || i, 'Cliente ' || (i % 1000), 0 from n");
        }
    } it;
    return it;
}

// Each with a database of its own, which clients ask for by its name.
constexpr int companies = 40;

const ActiveCompany& forty_companies()
{
    static const struct WithCopies : ActiveCompany {
        WithCopies()
        {
            // Copies the activated database, so the plain key works in every copy, and adds a
            // setting that starts with the copy's number, from 0 to 39.
            for (int i = 0; i < companies; ++i) {
                const std::string file = core::text_printf("%s/%d.db", root(), i);
                std::filesystem::copy_file(root() + "/company.db", file);
                add_setting(core::text_printf("%d-DB.DATA=%s (SQLITE)|1", i, file));
            }
        }
    } it;
    return it;
}

void on_all_processors(const std::function<void()>& work)
{
    // The vector's destructor joins the threads, so the function returns only when all of them
    // have finished. Work that captures the caller's locals by reference relies on this.
    std::vector<std::jthread> threads;
    for (unsigned i = 0; i < std::thread::hardware_concurrency(); ++i)
        threads.emplace_back(work);
}

// Measured on the first call and then kept, so every HTTP benchmark is divided by the same rate.
double rsa_decryptions_a_second()
{
    static const double rate = [] {
        constexpr std::chrono::seconds duration{2};
        // The latch expects as many arrivals as on_all_processors() starts threads; with fewer
        // they would wait forever. It keeps key generation out of the two seconds.
        std::latch ready{std::thread::hardware_concurrency()};
        std::atomic<int> count = 0;
        on_all_processors([&] {
            const service::KeyPair keys = service::generate_rsa_keys(); // they share nothing
            const std::string encrypted = service::encrypt_rsa(keys.public_key, "key");
            ready.arrive_and_wait();
            const auto end = std::chrono::steady_clock::now() + duration;
            for (; std::chrono::steady_clock::now() < end; ++count)
                benchmark::DoNotOptimize(service::decrypt_rsa(keys.private_key, encrypted));
        });
        return static_cast<double>(count) / duration.count();
    }();
    return rate;
}

// Runs the statements without a request or a reply round them, to set beside reading_command.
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
    service::check(database.connect_database(company().connection()));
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
// With eight threads the rate is taken from elapsed time, which shows whether calls run side by
// side or wait for one another.
BENCHMARK(reading_command)->Unit(benchmark::kMicrosecond)->Threads(1)->Threads(8)->UseRealTime();

using Posts = std::vector<std::string>;

const Posts& plain_key()
{
    static const Posts posts{http_post(request_body("Readcab", {{"apiKey", "key"}, {"cod", "x"}}))};
    return posts;
}

const Posts& plain_keys_of_forty()
{
    static const Posts posts = [] {
        Posts made;
        // The numbers 0 to 39 are the ones that forty_companies() puts before "-DB.DATA", so
        // successive requests go to different databases.
        for (int i = 0; i < companies; ++i)
            made.push_back(http_post(request_body(
                "Readcab", {{"apiKey", "key"}, {"cod", "x"}, {"subdominio", std::to_string(i)}})));
        return made;
    }();
    return posts;
}

template <int kilobytes>
const Posts& long_text()
{
    static const Posts posts{http_post(request_body(
        "Readcab", {{"apiKey", "key"}, {"cod", "x"}, {"more", std::string(kilobytes * 1000, 'x')}}))};
    return posts;
}

template <int count>
const Posts& many_values()
{
    static const Posts posts{
        http_post(request_body("Readcab", {{"apiKey", "key"}, {"cod", "x"}, {"more", zeros(count)}}))};
    return posts;
}

const Posts& repeated_encrypted_key()
{
    // The key is encrypted once, when the post is built, so the host receives the same encrypted
    // text every time.
    static const Posts posts{http_post(company().about_customers("GetListaSeries").body)};
    return posts;
}

// So many that each is forgotten before it comes again.
const Posts& unseen_encrypted_key()
{
    static const Posts posts = [] {
        // Half as many again as are remembered: a limit of 100 would give 150 posts. Crowd sends
        // them in rotation, so one returns only after all the others.
        Posts made(service::most_remembered_keys * 3 / 2);
        std::atomic<std::size_t> next = 0;
        on_all_processors([&] {
            // The atomic counter hands out each index once, so the threads write to different
            // elements and need no lock.
            for (std::size_t i; (i = next++) < made.size();)
                made[i] = http_post(
                    company().about_customers("GetListaSeries", keys_of("key", company().public_key)).body);
        });
        return made;
    }();
    return posts;
}

double resident_kilobytes(const std::string& process = "self")
{
    // The first two numbers of statm are the total and the resident size in pages, hence the page
    // size below.
    long size = 0, resident = 0;
    std::ifstream{"/proc/" + process + "/statm"} >> size >> resident;
    return resident * ::sysconf(_SC_PAGESIZE) / 1024;
}

// Each client asks again as soon as it has its reply. They share the processors with the host, so
// they are all played by one thread that does as little as it can.
class Crowd {
public:
    // Every client sends its first request here, so replies are already due when
    // replies_a_second() first waits.
    Crowd(int port, std::uint32_t size, const Posts& posts)
        : posts_(posts)
    {
        for (std::uint32_t i = 0; i < size; ++i) {
            ask(clients_.emplace_back(port));
            // The event carries the client's index rather than its address, because the vector may
            // move its elements as it grows.
            epoll_event event{EPOLLIN, {.u32 = i}};
            ::epoll_ctl(events_, EPOLL_CTL_ADD, clients_.back().socket(), &event);
        }
    }
    ~Crowd() { ::close(events_); }

    // Each client has one request under way at any time. Those unanswered when the time is up are
    // read by the next call, so a warm-up can be followed by a measurement on the same
    // connections. The clock is looked at between batches of up to 64 events.
    double replies_a_second(std::chrono::seconds duration) // 0 when one is refused
    {
        int replies = 0;
        for (auto end = std::chrono::steady_clock::now() + duration; std::chrono::steady_clock::now() < end;)
        {
            std::array<epoll_event, 64> events;
            int count = ::epoll_wait(events_, events.data(), events.size(), -1);
            for (int i = 0; i < count; ++i, ++replies) {
                RawClient& client = clients_[events[i].data.u32];
                if (!is_success(client.read()))
                    return 0;
                ask(client);
            }
        }
        return static_cast<double>(replies) / duration.count();
    }

private:
    // Takes the posts in rotation over all clients: with 40 posts, request 41 sends the first one
    // again.
    void ask(RawClient& client) { client.write(posts_[asked_++ % posts_.size()]); }

    // Held by reference, so the posts must outlive the crowd; those of this file are
    // function-local statics.
    const Posts& posts_;
    std::size_t asked_ = 0;
    int events_ = ::epoll_create1(0);
    std::vector<RawClient> clients_;
};

// Posts and company come as functions, so that they are built only if the benchmark runs.
void over_http(benchmark::State& state, const Posts& (*posts)(), const ActiveCompany& (*served)() = company)
{
    allow_all_files();
    // Measured before the host starts, so that the two do not compete for the processors.
    const double decryptions = rsa_decryptions_a_second();
    const RunningHost host{served().root()};
    Crowd crowd{host.port(), static_cast<std::uint32_t>(state.range()), posts()};
    crowd.replies_a_second(std::chrono::seconds{5}); // databases are opened
    // Read after the warm-up, so that kB_grown leaves out what the host takes to open its
    // databases.
    const double before = resident_kilobytes(std::to_string(host.process()));
    double replies = 0;
    for (auto _ : state)
        replies = crowd.replies_a_second(std::chrono::seconds{3});
    if (replies == 0)
        state.SkipWithError("refused");
    state.counters["of_rsa"] = replies / decryptions;
    state.counters["replies"] = replies;
    state.counters["rsa"] = decryptions;
    const double memory = resident_kilobytes(std::to_string(host.process()));
    state.counters["MB"] = memory / 1024;
    state.counters["kB_grown"] = memory - before;
}

void with_few_and_many_clients(benchmark::internal::Benchmark* run)
{
    // One iteration is enough, since each already lasts three seconds. The argument is the number
    // of clients.
    run->ArgName("clients")->Arg(64)->Arg(1000)->Iterations(1)->Unit(benchmark::kSecond);
}
BENCHMARK_CAPTURE(over_http, plain_key, plain_key)->Apply(with_few_and_many_clients);
BENCHMARK_CAPTURE(over_http, plain_keys_of_forty, plain_keys_of_forty, forty_companies)
    ->Apply(with_few_and_many_clients);
BENCHMARK_CAPTURE(over_http, text_of_4_kB, long_text<4>)->Apply(with_few_and_many_clients);
BENCHMARK_CAPTURE(over_http, text_of_40_kB, long_text<40>)->Apply(with_few_and_many_clients);
BENCHMARK_CAPTURE(over_http, values_2000, many_values<2000>)->Apply(with_few_and_many_clients);
BENCHMARK_CAPTURE(over_http, values_20000, many_values<20'000>)->Apply(with_few_and_many_clients);
BENCHMARK_CAPTURE(over_http, repeated_encrypted_key, repeated_encrypted_key)
    ->Apply(with_few_and_many_clients);
BENCHMARK_CAPTURE(over_http, unseen_encrypted_key, unseen_encrypted_key)->Apply(with_few_and_many_clients);

void memory_after_requests(benchmark::State& state)
{
    const service::Request series = company().about_customers("GetListaSeries");
    int count = 0;
    for (auto _ : state) {
        execute(series);
        // Reads the memory after 1000 calls and again after the last, 50,000. The gap between the
        // two counters shows whether memory goes on growing once the first calls are over.
        if (++count == 1000 || count == state.max_iterations)
            state.counters["kB_after_" + std::to_string(count)] = resident_kilobytes();
    }
}
BENCHMARK(memory_after_requests)->Unit(benchmark::kMicrosecond)->Iterations(50'000);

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
