/*
 * Detects changes by comparing a stamp taken when a path was added with a fresh one. A stamp of
 * zeros stands for a file that stat cannot reach.
 */
#include "service/watched_files.hpp"

#include "platform/clock.hpp"
#include "platform/path.hpp"

#include <sys/stat.h>

#include <algorithm>

namespace service {

WatchedFiles::Stamp WatchedFiles::stamp_of(const std::string& path)
{
    struct stat file;
    if (::stat(path.c_str(), &file) != 0)
        return {};
    // add relies on the change time being in the first two places.
    return {file.st_ctim.tv_sec, file.st_ctim.tv_nsec, static_cast<std::int64_t>(file.st_dev),
            static_cast<std::int64_t>(file.st_ino), file.st_size};
}

bool WatchedFiles::add(const std::string& path)
{
    std::string found = platform::system_path(path);
    Stamp stamp = stamp_of(found);
    if (stamp == Stamp{})
        return false;
    files_.emplace_back(std::move(found), stamp);

    // The clock of a file system moves in steps: what was changed just now may change again unseen.
    std::int64_t seconds = stamp[0], nanoseconds = stamp[1];
    // Without nanoseconds the clock may count whole seconds, so a change at 10.000 s is trusted
    // only from 12.000 s on.
    std::int64_t step_milliseconds = nanoseconds == 0 ? 2000 : 20;
    if (seconds * 1000 + nanoseconds / 1'000'000 + step_milliseconds > platform::now_milliseconds())
        can_tell_ = false;
    return true;
}

// Once can_tell_ is false it stays so.
bool WatchedFiles::are_unchanged() const
{
    return can_tell_ &&
           std::ranges::all_of(files_, [](const auto& file) { return stamp_of(file.first) == file.second; });
}

} // namespace service
