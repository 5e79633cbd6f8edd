/*
 * Appends the entries of a request to a log file for each day and clears old files away. set_up
 * must come first on each thread: it sets the level and the file that write uses. Threads share
 * only the table of days in is_first_of_day, which lets one of them do the daily cleaning.
 */
#include "variant/logger.hpp"

#include "core/dates/date.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/text/text_printf.hpp"
#include "platform/clock.hpp"
#include "platform/file.hpp"

#include <unistd.h>

#include <array>
#include <cstdio>
#include <map>
#include <mutex>

namespace vti {

namespace {

constexpr std::array<std::string_view, 9> level_names = {
    "ASSERTION", "FAILURE", "WARNING", "INFO", "DEBUG", "REQUEST", "RESPONSE", "SQL", "VERBOSE"};
constexpr int days_kept = 7;

// Looking through a folder takes longer than many a request.
bool is_first_of_day(const std::string& folder, int date)
{
    static std::mutex mutex;
    static std::map<std::string, int> dates;
    std::lock_guard lock{mutex};
    // Storing the date and testing the old one is a single step under the lock, so just one thread
    // gets true. A new folder starts with 0, which differs from any real date.
    return std::exchange(dates[folder], date) != date;
}

} // namespace

Logger& Logger::of_thread()
{
    thread_local Logger logger;
    return logger;
}

Logger& Logger::set_up(int level, const Path& folder)
{
    // Set before the early return, since a thread may come back with another level on the same day
    // and folder.
    level_ = level;
    int today = core::date_today_cached();
    if (today == date_ && folder.text() == folder_.text())
        return *this;
    date_ = today;
    folder_ = folder;
    file_ = file_path_of(today);
    if (is_first_of_day(folder_.text(), today)) {
        folder_.make_dirs();
        delete_old_logs();
    }
    return *this;
}

void Logger::write(LogLevel level, std::string_view text, std::source_location where)
{
    if (!writes(level))
        return;
    std::string entry =
        core::text_printf("%s: \n at Pid:%d Thid: %d %s\n on %s:%d:\n", level_name(static_cast<int>(level)),
                          getpid(), gettid(), time_stamp(), where.file_name(), where.line());
    // The text is appended and not formatted, so a percent sign in it means nothing. The entry
    // goes out in one call to stay whole among those of other threads.
    entry.append(text).append("\n\t\t *** END ***\n\n");
    if (platform::append_file(file_.text(), entry))
        return;
    folder_.make_dirs(); // somebody has cleared it away
    if (!platform::append_file(file_.text(), entry))
        std::fputs(entry.c_str(), stderr);
}

void Logger::log_exception_ptr(const std::exception_ptr& error, Position where)
{
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& standard) {
        log_exception(standard, where);
    }
}

Path Logger::file_path_of(int date) const
{
    return Path(folder_, core::text_printf("log_%08d.txt", date));
}

void Logger::delete_old_logs() const
{
    // On 10 March the limit is 3 March: the log of the 3rd stays, that of the 2nd goes.
    int limit = core::date_add(core::date_current(), -days_kept);
    folder_.list([&](const Path& path) {
        std::string name = path.stem();
        std::string date = name.starts_with("log_") ? name.substr(4, 8) : "";
        if (date.size() == 8 && core::str_is_digits(date) && core::text_to_int_plain(date) < limit &&
            path.extension() == "txt")
            path.remove();
        // The files are deleted within the filter itself; accepting none keeps the unused list
        // empty.
        return false;
    });
}

// The hour of the world in brackets, then the local time.
std::string Logger::time_stamp()
{
    std::int64_t now = platform::now_milliseconds();
    platform::LocalTime local = platform::local_time(now / 1000);
    return core::text_printf("[%d] %d:%d:%d.%d", now / 3'600'000 % 24, local.hour, local.minute, local.second,
                             now % 1000);
}

std::string_view Logger::level_name(int level)
{
    // Levels count from 1 and the names from 0, so level 3 is at index 2, "WARNING".
    return level >= 1 && level <= static_cast<int>(level_names.size()) ? level_names[level - 1] : "";
}

std::string_view Logger::level_name_or_unknown(int level)
{
    std::string_view name = level_name(level);
    return name.empty() ? "DESCONOCIDO" : name;
}

void Logger::level_list(ivarray& levels)
{
    for (int level = 1; level <= static_cast<int>(level_names.size()); ++level)
        levels.add_bundle()[level_name(level)] = level;
}

} // namespace vti
