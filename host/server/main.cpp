#include "open_files.hpp"
#include "web_service.hpp"

#include <malloc.h>
#include <sys/stat.h>

#include <csignal>
#include <cstdio>
#include <stdexcept>

int main(int count, char** arguments)
{
    using host::WebService;

    host::Options options = host::read_options(count, arguments);
    host::allow_all_files();
    // Freed memory goes back to the system from 8 MB on, or each of many threads would keep what a large
    // request took. A lower threshold makes ordinary requests slow.
    for (int threshold : {M_MMAP_THRESHOLD, M_TRIM_THRESHOLD})
        ::mallopt(threshold, 8 << 20);
    ::umask(077); // its logs tell much about the companies

    // Before any thread starts: they all leave these signals to the wait below.
    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGTERM);
    sigaddset(&ends, SIGINT);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);
    std::signal(SIGPIPE, SIG_IGN);

    try {
        host::Module module{options.module};
        WebService clients{module, options, WebService::Door::open_to_clients};
        WebService administration{module, options, WebService::Door::administration};
        std::printf("Listening on %s:%d, administration on %s:%d\n", options.listen.host.c_str(),
                    clients.port(), options.admin.host.c_str(), administration.port());
        std::fflush(stdout);

        int signal = 0;
        sigwait(&ends, &signal);
        clients.refuse_requests();
        administration.refuse_requests();
    } catch (const std::exception& error) {
        std::fprintf(stderr, "vtws-host: %s\n", error.what());
        return 1;
    }
}
