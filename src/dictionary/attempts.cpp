#include "dictionary/attempts.hpp"

#include <algorithm>
#include <random>
#include <thread>

namespace dictionary {

bool Attempts::wait_for_next()
{
    constexpr std::chrono::seconds longest{45};
    constexpr int longest_pause = 100;
    const auto now = std::chrono::steady_clock::now();
    if (++failed_ == 1)
        first_failure_ = now;
    if (now - first_failure_ > longest)
        return false;
    // Those who got in each other's way would meet again if they waited equally long.
    thread_local std::minstd_rand random{std::random_device{}()};
    std::this_thread::sleep_for(std::chrono::milliseconds{random() % std::min(10 * failed_, longest_pause)});
    return true;
}

} // namespace dictionary
