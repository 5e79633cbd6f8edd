#pragma once

#include "ado/connection.hpp"
#include "temporary_folder.hpp"

#include <chrono>
#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <stdexcept>
#include <string>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

#ifdef __SANITIZE_THREAD__
// Connections of the engine's own driver clear one error text that they share.
extern "C" __attribute__((used, visibility("default"))) inline const char* __tsan_default_suppressions()
{
    return "race:libmaodbc.so";
}
#endif

// A MariaDB server for one test program: started when a test first asks for a database, reached
// through a socket in its own temporary folder, gone with the program.
class MariadbServer {
public:
    // The connection text of a new, empty database.
    static std::string new_database(const std::string& name)
    {
        const MariadbServer& server = instance();
        ado::Connection connection;
        connection.open(server.text_);
        connection.execute("drop database if exists " + name);
        connection.execute("create database " + name + " character set utf8mb4");
        return server.text_ + "Database=" + name + ";";
    }

    static void signal(int number)
    {
        kill(instance().process_, number);
        if (number == SIGSTOP) // it may still answer until all its threads have stopped
            waitpid(instance().process_, nullptr, WUNTRACED);
    }

    ~MariadbServer()
    {
        kill(process_, SIGKILL); // nothing in it is worth an orderly end
        waitpid(process_, nullptr, 0);
    }
    MariadbServer(const MariadbServer&) = delete;
    MariadbServer& operator=(const MariadbServer&) = delete;

private:
    static MariadbServer& instance()
    {
        static MariadbServer server;
        return server;
    }

    MariadbServer()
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
        // Without its own tables it starts in a second and takes everyone; it refuses root
        // unless told by name.
        execl("/usr/sbin/mariadbd", "mariadbd", "--no-defaults", data.c_str(), socket.c_str(),
              temporary.c_str(), "--skip-networking", "--skip-grant-tables", "--innodb-flush-method=nosync",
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
