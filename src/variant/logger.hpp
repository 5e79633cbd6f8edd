#pragma once

#include "variant/path.hpp"

#include <exception>
#include <source_location>
#include <string>
#include <string_view>

namespace vti {

// A log set up with a level holds the entries of that level and of those before it.
enum class LogLevel {
    assertion = 1,
    failure = 2,
    warning = 3,
    info = 4,
    debug = 5,
    request = 6,
    response = 7,
    sql = 8,
    verbose = 9,
};

// The daily log of a request. Each thread has its own, so that no request redirects the log of
// another; the entries of all threads go to one file, each of them whole. Logging never fails:
// what cannot be written there goes to standard error.
class Logger {
public:
    static Logger& of_thread(); // writes nothing until it is set up

    // The first of a process and a day makes the folder and deletes its logs of more than a week ago.
    Logger& set_up(int level, const Path& folder);

    bool writes(LogLevel level) const { return level_ >= static_cast<int>(level); }
    void write(LogLevel level, std::string_view text, std::source_location where);

    using Position = std::source_location;
    void failure(std::string_view text, Position where = Position::current())
    {
        write(LogLevel::failure, text, where);
    }
    void info(std::string_view text, Position where = Position::current())
    {
        write(LogLevel::info, text, where);
    }
    void debug(std::string_view text, Position where = Position::current())
    {
        write(LogLevel::debug, text, where);
    }
    void request(std::string_view text, Position where = Position::current())
    {
        write(LogLevel::request, text, where);
    }
    void response(std::string_view text, Position where = Position::current())
    {
        write(LogLevel::response, text, where);
    }
    void sql(std::string_view statement, Position where = Position::current()) // without its values
    {
        write(LogLevel::sql, statement, where);
    }
    void verbose(std::string_view text, Position where = Position::current())
    {
        write(LogLevel::verbose, text, where);
    }
    void log_exception(const std::exception& error, Position where = Position::current())
    {
        write(LogLevel::failure, error.what(), where);
    }
    void log_std_exception(const std::exception& error, Position where = Position::current())
    {
        write(LogLevel::warning, error.what(), where);
    }
    // An exception of no standard kind goes on to the caller.
    void log_exception_ptr(const std::exception_ptr& error, Position where = Position::current());

    Path file_path_of(int date) const; // yyyymmdd
    std::string read_log(int date) const { return file_path_of(date).read_text(); }
    void delete_log(int date) const { file_path_of(date).remove(); }

    static std::string time_stamp();
    static std::string_view level_name(int level); // empty for none
    static std::string_view level_name_or_unknown(int level);
    static void level_list(ivarray& levels); // adds {name: number} for each

private:
    void delete_old_logs() const;

    Path folder_{"logs"};
    Path file_;
    int date_ = 0; // of that file
    int level_ = 0;
};

} // namespace vti
