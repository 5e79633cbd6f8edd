#pragma once

#include <sys/resource.h>

#include <csignal>

// While it lives, no file of this process grows beyond so many bytes. That holds for the test's own output
// too, when it goes to a file: look at the results afterwards.
class FullDisk {
public:
    explicit FullDisk(rlim_t bytes = 100)
    {
        getrlimit(RLIMIT_FSIZE, &usual_);
        const rlimit limit{bytes, usual_.rlim_max};
        std::signal(SIGXFSZ, SIG_IGN);
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &usual_); }
    FullDisk(const FullDisk&) = delete;
    FullDisk& operator=(const FullDisk&) = delete;

private:
    rlimit usual_{};
};
