#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace host {

// Gives each task a thread of its own: one that hangs holds up nobody. Threads are started when none
// is free and kept for the next task.
class WorkerThreads {
public:
    explicit WorkerThreads(std::size_t most)
        : most_(most)
    {
    }

    void enqueue(std::function<void()> task);
    void shutdown(); // after the tasks that are waiting or running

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
