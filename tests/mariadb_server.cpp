#include "mariadb_server.hpp"

#include "ado/connection.hpp"
#include "temporary_folder.hpp"

#include <chrono>
#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <stdexcept>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

#ifdef __SANITIZE_THREAD__
// Connections of the engine's own driver clear one error text that they share.
extern "C" __attribute__((used, visibility("default"))) const char* __tsan_default_suppressions()
{
    return "race:libmaodbc.so";
}
#endif

namespace {

class Server {
public:
    ~Server()
    {
        kill(process_, SIGKILL); // nothing in it is worth an orderly end
        waitpid(process_, nullptr, 0);
    }
    Server(const Server&) = delete;
    Server& operator=(const Server&) = delete;

    static Server& instance()
    {
        static Server server;
        return server;
    }

    const std::string& text() const { return text_; }
    pid_t process() const { return process_; }

private:
    Server()
        : text_("Driver=MariaDB;Socket=" + socket_ + ";UID=root;")
        , process_(fork())
    {
        if (process_ == 0)
            serve();
        using namespace std::chrono_literals;
        for (int tries = 0; !answers(); ++tries) {
            if (tries == 3000 || waitpid(process_, nullptr, WNOHANG) != 0)
                throw std::runtime_error("mariadbd does not start: " + folder_.read("log"));
            std::this_thread::sleep_for(20ms);
        }
    }

    [[noreturn]] void serve() const
    {
        prctl(PR_SET_PDEATHSIG, SIGKILL); // also when a test crashes
        int log = open((folder_ / "log").c_str(), O_WRONLY | O_CREAT, 0600);
        dup2(log, STDOUT_FILENO);
        dup2(log, STDERR_FILENO);
        std::string data = "--datadir=" + folder_.path;
        std::string socket = "--socket=" + socket_;
        // A server that starts deletes the temporary tables that it finds, also those of its neighbours.
        std::string temporary = "--tmpdir=" + folder_.path;
        // Tests make thousands of tables, which need neither files of their own nor to reach the disk.
        // Without its own tables it starts in a second and takes everyone; it refuses root
        // unless told by name.
        execl("/usr/sbin/mariadbd", "mariadbd", "--no-defaults", data.c_str(), socket.c_str(),
              temporary.c_str(), "--skip-networking", "--skip-grant-tables", "--debug-no-sync",
              "--innodb-flush-method=nosync", "--innodb-file-per-table=0",
              "--innodb-flush-log-at-trx-commit=0", "--innodb-log-file-size=4M",
              "--innodb-buffer-pool-size=32M", "--sql-mode=", geteuid() == 0 ? "--user=root" : nullptr,
              nullptr);
        _exit(1);
    }

    bool answers() const
    {
        sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
        std::strncpy(address.sun_path, socket_.c_str(), sizeof address.sun_path - 1);
        int client = socket(AF_UNIX, SOCK_STREAM, 0);
        bool connected = connect(client, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0;
        close(client);
        return connected;
    }

    TemporaryFolder folder_;
    std::string socket_ = folder_ / "socket";
    std::string text_;
    pid_t process_;
};

} // namespace

std::string MariadbServer::new_database(const std::string& name)
{
    const std::string& text = Server::instance().text();
    ado::Connection connection;
    connection.open(text);
    connection.execute("drop database if exists " + name);
    connection.execute("create database " + name + " character set utf8mb4");
    return text + "Database=" + name + ";";
}

void MariadbServer::signal(int number)
{
    const pid_t process = Server::instance().process();
    kill(process, number);
    if (number == SIGSTOP) // it may still answer until all its threads have stopped
        waitpid(process, nullptr, WUNTRACED);
}
