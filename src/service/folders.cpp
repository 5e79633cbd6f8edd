#include "service/folders.hpp"

#include "core/text/characters.hpp"
#include "platform/clock.hpp"
#include "variant/logger.hpp"

#include <chrono>
#include <map>
#include <mutex>

namespace service {

using vti::Logger;
using vti::Path;

namespace {

std::int64_t yesterday()
{
    return platform::now_milliseconds() / 1000 - 24 * 60 * 60;
}

// What is a day old can wait a minute more: looking takes longer than many a request.
bool is_due(const std::string& folder)
{
    using Clock = std::chrono::steady_clock;
    static std::mutex mutex;
    static std::map<std::string, Clock::time_point> next;
    std::lock_guard lock{mutex};
    Clock::time_point now = Clock::now();
    auto [known, is_new] = next.try_emplace(folder, now);
    if (!is_new && now < known->second)
        return false;
    known->second = now + std::chrono::minutes{1};
    return true;
}

void delete_old(const Path& folder, const vti::PathFilter& filter = {})
{
    if (!folder.is_directory())
        return;
    Logger::of_thread().debug("eliminando " + folder.text());
    for (const Path& entry : folder.list(filter))
        entry.delete_older(yesterday());
}

} // namespace

void set_up_logging(const std::string& root, int level, std::string_view name)
{
    Logger::of_thread().set_up(level, Path{Path{Path{root}, "logs"}, core::str_lower(name)});
}

void delete_old_files(const std::string& root)
{
    if (!is_due(root))
        return;
    Path own{Path{root}, "Temporal"};
    Logger::of_thread().debug("Limpieza de temporales " + own.text());
    delete_old(own);
    delete_old(Path{Path{Path{root}.parent()}, "Temporal"});
    delete_old(Path{Path{root}, "logs"}, vti::has_extension({"log"}));
}

} // namespace service
