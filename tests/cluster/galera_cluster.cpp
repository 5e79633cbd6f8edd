#include "cluster/galera_cluster.hpp"

#include "ado/connection.hpp"
#include "core/text/text_printf.hpp"

#include <chrono>
#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <grp.h>
#include <pwd.h>
#include <stdexcept>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <vector>

using core::text_printf;
using namespace std::chrono_literals;

namespace {

constexpr std::string_view address = "127.0.0.1";

// Of the server itself, of the cluster's own talk, and of the two ways to bring a node up to date.
enum class Port { clients, cluster, changes, whole_state };

int port(int node, Port of)
{
    constexpr int first = 21500;
    return first + 10 * node + static_cast<int>(of);
}

std::string at(int node, Port of)
{
    return text_printf("%s:%d", address, port(node, of));
}

// The servers refuse to run as root.
const passwd* server_user()
{
    return geteuid() == 0 ? getpwnam("mysql") : nullptr;
}

void become_server_user()
{
    const passwd* user = server_user();
    if (user && (setgroups(0, nullptr) != 0 || setgid(user->pw_gid) != 0 || setuid(user->pw_uid) != 0))
        _exit(1);
}

void require(bool is_done, const std::string& what)
{
    if (!is_done)
        throw std::runtime_error(what);
}

} // namespace

GaleraCluster::GaleraCluster()
{
    if (const passwd* user = server_user())
        require(chown(folder_.path.c_str(), user->pw_uid, user->pw_gid) == 0, "no user for the servers");
    pid_t installation = fork();
    if (installation == 0) {
        become_server_user();
        setenv("TMPDIR", folder_.path.c_str(), 1);
        std::string make =
            text_printf("cd %s && mariadb-install-db --no-defaults --datadir=%s/0 "
                        "--auth-root-authentication-method=normal --skip-test-db >install 2>&1 "
                        "&& cp -r 0 1 && cp -r 0 2",
                        folder_.path, folder_.path);
        _exit(std::system(make.c_str()) == 0 ? 0 : 1);
    }
    int status = -1;
    waitpid(installation, &status, 0);
    require(status == 0, folder_.read("install"));
    for (int node = 0; node < nodes; ++node) {
        start(node, node == 0 ? Begin::alone : Begin::with_others);
        wait_until_synced(node);
    }
}

GaleraCluster::~GaleraCluster()
{
    for (int node = 0; node < nodes; ++node)
        end(node);
}

std::string GaleraCluster::connection(int first_node, const std::string& database) const
{
    std::string servers;
    for (int i = 0; i < nodes; ++i)
        servers += (i == 0 ? "" : ",") + at((first_node + i) % nodes, Port::clients);
    return text_printf("Driver=MariaDB;Server=%s;UID=root;Database=%s;", servers, database);
}

std::string GaleraCluster::up_to_date_connection(const std::string& database, int first_node) const
{
    return connection(first_node, database) + "INITSTMT={set session wsrep_sync_wait=1};";
}

void GaleraCluster::signal(int node, int number)
{
    kill(processes_[node], number);
}

void GaleraCluster::end(int node)
{
    if (processes_[node] == 0)
        return;
    signal(node, SIGKILL);
    waitpid(processes_[node], nullptr, 0);
    processes_[node] = 0;
}

void GaleraCluster::start(int node)
{
    start(node, Begin::with_others);
}

void GaleraCluster::start(int node, Begin begin)
{
    processes_[node] = fork();
    if (processes_[node] == 0)
        serve(node, begin);
}

void GaleraCluster::serve(int node, Begin begin) const
{
    become_server_user();
    prctl(PR_SET_PDEATHSIG, SIGKILL); // also when a test crashes
    setenv("TMPDIR", folder_.path.c_str(), 1);
    const std::string data = folder_ / std::to_string(node);
    int log = open((data + ".log").c_str(), O_WRONLY | O_CREAT | O_APPEND, 0600);
    dup2(log, STDOUT_FILENO);
    dup2(log, STDERR_FILENO);
    std::string others;
    for (int i = 0; i < nodes; ++i)
        others += (i == 0 ? "" : ",") + at(i, Port::cluster);
    std::vector<std::string> words{
        "mariadbd",
        "--no-defaults",
        "--datadir=" + data,
        "--socket=" + data + "/socket",
        "--tmpdir=" + folder_.path,
        text_printf("--bind-address=%s", address),
        text_printf("--port=%d", port(node, Port::clients)),
        "--binlog-format=ROW",
        "--innodb-autoinc-lock-mode=2",
        "--innodb-flush-log-at-trx-commit=0",
        "--innodb-buffer-pool-size=64M",
        "--wsrep-on=ON",
        "--wsrep-provider=/usr/lib/galera/libgalera_smm.so",
        "--wsrep-cluster-name=vtws",
        "--wsrep-cluster-address=gcomm://" + others,
        "--wsrep-node-address=" + at(node, Port::cluster),
        // A busy machine must not pass for a lost node.
        text_printf("--wsrep-provider-options=gmcast.listen_addr=tcp://%s;ist.recv_addr=%s;"
                    "evs.suspect_timeout=PT10S",
                    at(node, Port::cluster), at(node, Port::changes)),
        "--wsrep-sst-method=rsync",
        "--wsrep-sst-receive-address=" + at(node, Port::whole_state),
    };
    if (begin == Begin::alone)
        words.emplace_back("--wsrep-new-cluster");
    std::vector<char*> arguments;
    for (std::string& word : words)
        arguments.push_back(word.data());
    arguments.push_back(nullptr);
    execv("/usr/sbin/mariadbd", arguments.data());
    _exit(1);
}

void GaleraCluster::wait_until_synced(int node) const
{
    const std::string text =
        text_printf("Driver=MariaDB;Server=%s;Port=%d;UID=root;", address, port(node, Port::clients));
    for (auto start = std::chrono::steady_clock::now(); std::chrono::steady_clock::now() - start < 120s;
         std::this_thread::sleep_for(200ms))
    {
        try {
            ado::Connection connection;
            ado::RowBuffer state;
            connection.open(text);
            connection.run("show status like 'wsrep_local_state_comment'", {}, state);
            if (state.value(0, 1).to_text() == "Synced")
                return;
        } catch (const ado::Error&) { // not yet
        }
    }
    throw std::runtime_error("a node does not come up: " + folder_.read(std::to_string(node) + ".log"));
}
