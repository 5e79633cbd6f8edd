#include "worker_threads.hpp"

namespace host {

void WorkerThreads::enqueue(std::function<void()> task)
{
    std::lock_guard lock{mutex_};
    tasks_.push_back(std::move(task));
    if (tasks_.size() > free_ && threads_.size() < most_)
        threads_.emplace_back([this] { work(); });
    changed_.notify_one();
}

void WorkerThreads::shutdown()
{
    {
        std::lock_guard lock{mutex_};
        ending_ = true;
    }
    changed_.notify_all();
    for (std::thread& thread : threads_)
        thread.join();
}

void WorkerThreads::work()
{
    std::unique_lock lock{mutex_};
    for (;;) {
        ++free_;
        changed_.wait(lock, [this] { return ending_ || !tasks_.empty(); });
        --free_;
        if (tasks_.empty())
            return;
        std::function<void()> task = std::move(tasks_.front());
        tasks_.pop_front();
        lock.unlock();
        task();
        lock.lock();
    }
}

} // namespace host
