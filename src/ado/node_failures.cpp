#include "ado/node_failures.hpp"

#include <chrono>
#include <map>
#include <mutex>

namespace ado {

namespace {

using std::chrono::steady_clock;

std::mutex mutex;
std::map<std::string, steady_clock::time_point> last_failures;

} // namespace

void note_failure(const std::string& node)
{
    std::lock_guard lock{mutex};
    last_failures[node] = steady_clock::now();
}

void forget_failure(const std::string& node)
{
    std::lock_guard lock{mutex};
    last_failures.erase(node);
}

bool has_failed_lately(const std::string& node)
{
    constexpr std::chrono::seconds a_while{30};
    std::lock_guard lock{mutex};
    auto failure = last_failures.find(node);
    return failure != last_failures.end() && steady_clock::now() - failure->second < a_while;
}

bool is_out_of_connections(const Error& error)
{
    constexpr int of_server = 1040, of_any_user = 1203, of_this_user = 1226; // MariaDB, MySQL
    return error.number == of_server || error.number == of_any_user || error.number == of_this_user;
}

} // namespace ado
