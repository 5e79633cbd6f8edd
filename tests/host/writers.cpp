/*
 * Sends the same commands from many clients at once and then counts in the database what they have
 * left. The threads and their common start are in side_by_side; all_send adds the rounds and
 * expects code 0 from each reply; the write methods choose the parameters and the expected counts.
 * Names made from client and round must all be kept, while names made from the round alone make
 * the clients collide and must leave one entry for each round.
 */
#include "writers.hpp"

#include <gtest/gtest.h>

#include <latch>
#include <thread>

namespace host {

using vti::ibundle;
using vti::ivarray;

namespace {

std::string login(char kind, int round)
{
    return kind + std::to_string(round) + "@example.com";
}

} // namespace

void Writers::side_by_side(const std::function<void(ApiClient&, int number)>& work) const
{
    // Each thread builds its client before it arrives here, so the work of all begins together and
    // not staggered by the setup.
    std::latch start{clients};
    // Declared after the latch, so the threads are joined before it is destroyed. The method
    // therefore returns only when all work is done, and counts made afterwards are final.
    std::vector<std::jthread> threads;
    for (int number = 0; number < clients; ++number)
        threads.emplace_back([&, number] {
            // Spreads the clients over the hosts in turn: with two ports, even numbers take the
            // first and odd ones the second. There must be at least one port.
            ApiClient client{ports[number % ports.size()], keys};
            start.arrive_and_wait();
            work(client, number);
        });
}

void Writers::all_send(const std::string& command,
                       const std::function<ibundle(int number, int round)>& parameters) const
{
    side_by_side([&](ApiClient& client, int number) {
        for (int round = 0; round < rounds; ++round) {
            ApiReply reply = client.call(command, parameters(number, round));
            EXPECT_EQ(reply.code, 0) << command << ": " << reply.text;
        }
    });
}

int Writers::count(const std::string& rows) const
{
    return std::stoi(company.value("select count(*) from " + rows));
}

// Reads the row's datbin as JSON and counts the members at its top level.
std::size_t Writers::members_of(const std::string& code) const
{
    ibundle document;
    vti::JsonFormat{}.read(company.value("select datbin from cab where cod = '" + code + "'"), document);
    return document.size();
}

void Writers::write_settings() const
{
    // Unique for each call, since round stays below rounds: with 10 rounds, client 2 in round 3
    // gets n23.
    auto own_name = [&](int number, int round) { return "n" + std::to_string(number * rounds + round); };
    all_send("AddWSOParams", [&](int number, int round) {
        return ibundle{{"wso", ibundle{{own_name(number, round), 1}}}};
    });
    all_send("OverrideWSOParams", [&](int number, int round) {
        return ibundle{{"app", "app" + own_name(number, round)}, {"wso", ibundle{{"a", 1}}}};
    });
    // Both commands add to this one document, each call a member of its own: 2 * 8 * 10 = 160. A
    // writer that saved an outdated copy would make it fewer.
    EXPECT_EQ(members_of("sw_wso_par"), 2u * clients * rounds);
    all_send("SetPreferencias", [&](int number, int round) {
        return ibundle{{"codigo_aplicacion", own_name(number, round)}, {"preferencias", ibundle{{"a", 1}}}};
    });
    EXPECT_EQ(members_of("ital_pref"), 1u * clients * rounds);
    all_send("Newcab", [&](int number, int round) {
        return ibundle{{"cod", own_name(number, round)}, {"dat", "new"}};
    });
    EXPECT_EQ(count("cab where dat = 'new'"), clients * rounds);
}

// The same logins by all.
void Writers::write_users() const
{
    all_send("Putiusuario", [](int, int round) { return ibundle{{"user_key", login('a', round)}}; });
    all_send("Putusuario", [](int, int round) {
        return ibundle{
            {"usuario", ibundle{{"user", login('b', round)}, {"name", "B"}, {"autocrea_empleado", true}}}};
    });
    all_send("ConfiguraIUsuario", [](int, int round) {
        return ibundle{{"login", ibundle{{"usuario", login('c', round)}, {"resumen", "C"}}}};
    });
    // Three kinds of login, a, b and c, for each round: 30 with 10 rounds, although 8 clients send
    // every one of them.
    EXPECT_EQ(count("ius"), 3 * rounds);
    EXPECT_EQ(count("per"), 2 * rounds);
    EXPECT_EQ(count("emp"), rounds);
}

void Writers::write_calendars() const
{
    all_send("GetCalendario", [](int, int round) { return ibundle{{"ano", 2030 + round}}; });
    // All years share one calendar row, and each has its twelve months once: 120 for 10 rounds.
    EXPECT_EQ(count("calcab"), 1);
    EXPECT_EQ(count("calmes"), 12 * rounds);
    all_send("PutJornada", [&](int number, int round) {
        return ibundle{{"codigo", "n" + std::to_string(number * rounds + round)},
                       {"resumen", "J"},
                       {"hora_entrada", 80000},
                       {"hora_salida", 90000}};
    });
    EXPECT_EQ(count("e_jor"), clients * rounds);
    const int calendar = std::stoi(company.value("select ide from calcab"));
    // Any working day will do, as long as all clients assign the same one.
    const int working_day = std::stoi(company.value("select min(ide) from e_jor"));
    all_send("AsignaJornadas", [&](int, int round) {
        ibundle period{{"jornada_ide", working_day}, {"mes", 1}};
        return ibundle{
            {"calendario_ide", calendar}, {"ano", 2030 + round}, {"periodos", ivarray::of(period)}};
    });
    // Month 1 has 31 days, so 10 years give 310 rows however many clients assign them.
    EXPECT_EQ(count("caljor"), 31 * rounds);
}

} // namespace host
