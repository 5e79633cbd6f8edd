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
    if (!is_due(folder.text()) || !folder.is_directory())
        return;
    Logger::instance().debug("eliminando " + folder.text());
    for (const Path& entry : folder.list(filter))
        entry.delete_older(yesterday());
}

} // namespace

void set_up_logging(const std::string& root, int level, std::string_view name)
{
    Path logs{Path{root}, "logs"};
    delete_old(logs, vti::has_extension({"log"}));
    if (Path{root}.exists())
        Logger::instance().set_up(level, Path{logs, core::str_lower(name)});
}

void clean_temporary_folders(const std::string& root)
{
    Path own{Path{root}, "Temporal"};
    Logger::instance().debug("Limpieza de temporales " + own.text());
    delete_old(own);
    delete_old(Path{Path{Path{root}.parent()}, "Temporal"});
}

} // namespace service
