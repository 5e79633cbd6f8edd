/*
 * Starts the host program as a child process, reads its two ports from the line that it prints,
 * and sets up an HTTP client for each. The constructor returns only once that line has been read,
 * or throws. Stopping sends SIGTERM, waits for the child and checks how it ended.
 */
#include "running_host.hpp"

#include <gtest/gtest.h>

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <stdexcept>

namespace host {

RunningHost::RunningHost(const std::string& root, std::vector<std::string> options)
{
    // Port 0 has the system choose free ports, so that several hosts can run at once.
    std::vector<std::string> words{VTWS_HOST,     "--root",  root,         "--listen",
                                   "127.0.0.1:0", "--admin", "127.0.0.1:0"};
    words.insert(words.end(), options.begin(), options.end());
    // These point into the words, which must not change or move before execv.
    std::vector<char*> arguments;
    for (std::string& word : words)
        arguments.push_back(word.data());
    arguments.push_back(nullptr);

    int output[2];
    if (::pipe(output) != 0)
        throw std::runtime_error("no pipe");
    process_ = ::fork();
    if (process_ == 0) {
        rlimit files; // programs are often started with room for fewer than they may have
        ::getrlimit(RLIMIT_NOFILE, &files);
        files.rlim_cur = 128;
        ::setrlimit(RLIMIT_NOFILE, &files);
        ::dup2(output[1], STDOUT_FILENO);
        ::close(output[0]);
        ::close(output[1]);
        ::execv(arguments[0], arguments.data());
        ::_exit(127);
    }
    ::close(output[1]);
    std::FILE* lines = ::fdopen(output[0], "r");
    // Waits for the line. As the parent has closed its own writing end, a child that ends early
    // gives end of file here instead of an endless wait.
    int found = std::fscanf(lines, "Listening on 127.0.0.1:%d, administration on 127.0.0.1:%d", &port_,
                            &administration_port_);
    std::fclose(lines);
    if (found != 2)
        throw std::runtime_error("the host does not start");
    clients_ = std::make_unique<httplib::Client>("127.0.0.1", port_);
    administration_ = std::make_unique<httplib::Client>("127.0.0.1", administration_port_);
    for (httplib::Client* client : {clients_.get(), administration_.get()}) {
        client->set_keep_alive(true);
        client->set_tcp_nodelay(true);
        client->set_read_timeout(120);
    }
}

void RunningHost::signal(int number)
{
    ::kill(process_, number);
}

void RunningHost::end()
{
    // Makes a second call harmless, as when the destructor follows a test that has called end.
    // Signalling process 0 would hit the test's own process group.
    if (process_ == 0)
        return;
    signal(SIGTERM);
    int status = 0;
    ::waitpid(process_, &status, 0);
    // This is the raw wait status, 0 only for a normal exit with code 0; dying of the signal
    // itself also fails.
    EXPECT_EQ(status, 0) << "the host has crashed, or a sanitizer has found a fault in it";
    process_ = 0;
}

} // namespace host
