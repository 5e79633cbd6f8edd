#pragma once

#include <httplib.h>

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace host {

// Serves each connection on a thread of its own, so that a client that hangs holds up nobody.
// Threads are started when none is free and kept for the next connection.
class WorkerThreads : public httplib::TaskQueue {
public:
    explicit WorkerThreads(std::size_t most)
        : most_(most)
    {
    }

    void enqueue(std::function<void()> task) override;
    void shutdown() override; // after the tasks that are waiting or running

private:
    void work();

    std::size_t most_;
    std::size_t free_ = 0;
    bool ending_ = false;
    std::deque<std::function<void()>> tasks_;
    std::vector<std::thread> threads_;
    std::mutex mutex_;
    std::condition_variable changed_;
};

} // namespace host
